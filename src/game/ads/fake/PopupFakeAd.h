#pragma once

#include "engine/ui/Button.h"
#include "game/popups/framework/PopupBase.h"

namespace Engine {
class Toggle;
}

namespace Corvex::Ads::Fake {

struct FakeAdData : Zuzivaz::PopupDataBase {
    std::function<void(bool isEarned)> afterAction;   // once it has gone
};

// Plays an ad that there isn't. If it pays, a switch decides whether it was watched to its end.
class PopupFakeAd : public Zuzivaz::PopupBase {
public:
    float GetBgAlpha() const override { return 0.9f; }
    void ClosePU() override;
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void UpdatePopup(const Zuzivaz::PopupData& newData) override;

private:
    Engine::Handle<Engine::Button> normalBehaviourButton;
    Engine::Handle<Engine::Toggle> rewardedToggle;   // missing if it doesn't pay
    std::function<void(bool isEarned)> afterAction;
};

}  // namespace Corvex::Ads::Fake
