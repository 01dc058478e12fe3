#pragma once

#include "engine/text/Text.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

// From how much gold on the piggy bank can be opened, and when it is full.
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
