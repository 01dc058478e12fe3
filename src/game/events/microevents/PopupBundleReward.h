#pragma once

#include "engine/graphics/Image.h"
#include "engine/ui/Button.h"
#include "game/events/microevents/MicroEventPopup.h"

namespace Corvex::Zuzivaz {

// A goal as it was when it was reached: the event may have gone on since.
struct PopupBundleData : PopupDataBase {
    std::optional<Bundle> bundle;
    Engine::SpriteRef backgroundReward, backgroundNoReward;
    std::shared_ptr<const MicroEvent> config;
    std::int64_t endTimestamp = 0;
    std::string rewardText;
    int lastProgress = 0, target = 0, step = 0, totalSteps = 0;
};

// Celebrates a goal whose skin has a picture for that. The player has the goods already.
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
