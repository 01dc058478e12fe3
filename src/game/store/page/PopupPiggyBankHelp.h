#pragma once

#include "engine/text/Text.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

// Explains how much gold must be in the piggy bank before the player can open it, and when it is full.
class PopupPiggyBankHelp : public PopupBase {
public:
    float GetBgAlpha() const override { return 0.6f; }
    void Describe(Engine::Fields& fields) override;

protected:
    void OnEnable() override;

private:
    Engine::Handle<Engine::Text> explanationTextfield;
};

}  // namespace Corvex::Zuzivaz
