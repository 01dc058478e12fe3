#pragma once

#include "engine/text/Text.h"

namespace Corvex {

// The counter for lucky wheel tickets during a level.
class GameUiSpinCurrency : public Engine::Component {
public:
    void UpdateAmountText(const std::string& amount) { amountText->SetText(amount); }

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    Engine::Handle<Engine::SceneObject> containerGo;
    Engine::Handle<Engine::Text> amountText;
};

}  // namespace Corvex
