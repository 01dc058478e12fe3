#pragma once

#include <memory>
#include <optional>
#include <string>

#include "engine/core/Clock.h"
#include "engine/text/Text.h"
#include "game/config/liveops/MicroEvent.h"
#include "game/events/offers/BundleGroup.h"
#include "game/popups/framework/PopupBase.h"
#include "game/widgets/progress/ProgressBar.h"

namespace Corvex::Zuzivaz {

// Base class for the popups of micro events. It shows the progress towards the
// event's goal, the reward, and how much time is left.
class MicroEventPopup : public PopupBase {
public:
    float GetBgAlpha() const override { return 0.75f; }

    void Describe(Engine::Fields& fields) override;

protected:
    void OnUpdate() override;

    void ShowStep(int step, int totalSteps);                             // hides the text if there is only one step
    std::string GetLocaText(const std::string& tag, int target) const;   // inserts the target into the text
    void ShowMeter(int progress, int target);
    CommandLibrary::CommandDelegate AnimateMeter(int progress);
    void ShowReward(const std::optional<Bundle>& newReward);             // shows a gift box if the reward has several goods
    void ShowPreview();

    std::shared_ptr<const MicroEvent> config;
    std::optional<Engine::UtcTime> end;
    std::optional<Bundle> reward;
    Engine::Handle<Engine::Text> rewardText;
    Engine::Handle<ProgressBarWithText> meter;
    Engine::Handle<Engine::SceneObject> rewardObject;

private:
    int GetShownAmount(int amount) const;

    Engine::Handle<Engine::Text> timerText, stepValueText, stepText;
    Engine::Handle<Engine::SceneObject> stepObject, bundleBox;
    Engine::Handle<Offers::BundleCustomSkinComposition> composition;
    Engine::Handle<Engine::Transform> bundleGroupAnchor;
    Engine::Handle<Offers::BundleGroup> bundleGroup;
};

}  // namespace Corvex::Zuzivaz
