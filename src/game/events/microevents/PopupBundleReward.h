#pragma once

#include "engine/graphics/Image.h"
#include "engine/ui/Button.h"
#include "game/events/microevents/MicroEventPopup.h"

namespace Corvex::Zuzivaz {

// Describes a goal that the player has reached. The data are copies, because the event may have moved on to its next step.
struct PopupBundleData : PopupDataBase {
    std::optional<Bundle> bundle;
    Engine::SpriteRef backgroundReward, backgroundNoReward;
    std::shared_ptr<const MicroEvent> config;
    std::int64_t endTimestamp = 0;
    std::string rewardText;
    int lastProgress = 0, target = 0, step = 0, totalSteps = 0;
};

// Celebrates a goal that the player has reached. This popup is used if the event's skin has
// a picture for it. The reward has already been granted.
class PopupBundleReward : public MicroEventPopup {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void UpdatePopup(const PopupData& newData) override;
    void OnFadedIn() override;
    void OnCloseButton() override;

private:
    CommandLibrary::CommandEnumerator FillMeter();
    void OnCollectButtonClicked();

    Engine::Handle<Engine::Image> backgroundImage;
    Engine::Handle<Engine::Text> completionText;
    Engine::Handle<Engine::Button> collectButton, closeButton, boxButton;
    Engine::Handle<Engine::Transform> flightStart;
};

}  // namespace Corvex::Zuzivaz
