#pragma once

#include "engine/ui/Button.h"
#include "game/config/records/Bundle.h"
#include "game/popups/framework/PopupBase.h"
#include "game/popups/rewards/GiftEffect.h"

namespace Corvex::Zuzivaz {

struct PopupWelcomeWagonData : PopupDataBase {
    Bundle welcomeBackReward;   // has already been granted
    GiftType giftType = GiftType::None;
};

// A gift for players who come back after a long time. The player opens it with a button.
class PopupWelcomeWagon : public PopupBase {
public:
    float GetBgAlpha() const override { return 0.7f; }

    void ShowWelcomeBackReward();

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void UpdatePopup(const PopupData& newData) override;
    void OnCloseButton() override {}   // disabled: the popup closes when the gift's animation is over

private:
    Engine::Handle<GiftEffectManual> giftEffect;
    Engine::Handle<Engine::Button> openGiftButton;
    Engine::Handle<Engine::SceneObject> words;   // hidden when the gift opens
};

}  // namespace Corvex::Zuzivaz
