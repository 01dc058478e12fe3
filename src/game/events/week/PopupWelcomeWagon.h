#pragma once

#include "engine/ui/Button.h"
#include "game/config/records/Bundle.h"
#include "game/popups/framework/PopupBase.h"
#include "game/popups/rewards/GiftEffect.h"

namespace Corvex::Zuzivaz {

struct PopupWelcomeWagonData : PopupDataBase {
    Bundle welcomeBackReward;   // which he has already
    GiftType giftType = GiftType::None;
};

// The present for who comes back after a long time: he opens it himself.
class PopupWelcomeWagon : public PopupBase {
public:
    float GetBgAlpha() const override { return 0.7f; }

    void ShowWelcomeBackReward();

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void UpdatePopup(const PopupData& newData) override;
    void OnCloseButton() override {}   // that of the gift, which says when it is over

private:
    Engine::Handle<GiftEffectManual> giftEffect;
    Engine::Handle<Engine::Button> openGiftButton;
    Engine::Handle<Engine::SceneObject> words;   // make room for what comes out
};

}  // namespace Corvex::Zuzivaz
