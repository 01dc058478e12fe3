#pragma once

#include "engine/ui/Button.h"
#include "game/popups/framework/PopupBase.h"

namespace Engine {
class Toggle;
}

namespace Corvex::Ads::Fake {

struct FakeAdData : Zuzivaz::PopupDataBase {
    std::function<void(bool isEarned)> afterAction;   // called when the popup has closed
};

// A placeholder for an ad. If the ad has a reward, a switch decides whether the player earns it.
class PopupFakeAd : public Zuzivaz::PopupBase {
public:
    float GetBgAlpha() const override { return 0.9f; }
    void ClosePopup() override;
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void UpdatePopup(const Zuzivaz::PopupData& newData) override;

private:
    Engine::Handle<Engine::Button> normalBehaviourButton;
    Engine::Handle<Engine::Toggle> rewardedToggle;   // null if the ad has no reward
    std::function<void(bool isEarned)> afterAction;
};

}  // namespace Corvex::Ads::Fake
