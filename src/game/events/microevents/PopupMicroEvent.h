#pragma once

#include <functional>

#include "engine/graphics/Image.h"
#include "engine/ui/Button.h"
#include "game/events/microevents/MicroEventPopup.h"
#include "game/state/liveops/MicroEventsSetting.h"

namespace Corvex::Zuzivaz {

struct MicroEventPopupData : PopupDataBase {
    Placements reason = {};                 // the occasion on which the popup opens
    std::shared_ptr<const MicroEvent> config;
    MicroEventSetting* setting = nullptr;
    std::function<void()> endClaimedEvent;   // called if the player taps claimedButton
};

// Introduces a micro event, and later shows the player's progress. The event starts when the popup opens for the first time. If
// the player has reached the goal, they can collect the reward here.
class PopupMicroEvent : public MicroEventPopup {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void UpdatePopup(const PopupData& newData) override;
    void OnUpdate() override;
    void OnFadedIn() override;

private:
    void ActivateEvent();
    void StartEvent();
    void ShowArt();
    void ShowLayout();
    void ShowButtons();
    void ShowGoal();
    void ShowAllTexts();
    CommandLibrary::CommandEnumerator ShowProgress();
    void CollectIfReached();
    void Collect();
    void OnOkButtonClicked();
    void EndEvent();
    void InfoButtonClicked();
    // "V4" is the info page of tasks in which the player collects fireflies. Their popup only has a text and one large button.
    bool HasSimpleLayout() const { return config->infoId == "V4"; }
    bool CountsLevelsAsSouvenirs() const;

    std::shared_ptr<MicroEventPopupData> data;
    Engine::Handle<Engine::Image> popupImage;
    Engine::Handle<Engine::SceneObject> banner;
    Engine::Handle<Engine::Text> topText, bottomText, introText, okText;
    Engine::Handle<Engine::Button> collectButton, okButton, claimedButton, letsGoButton, closeButton, infoButton, boxButton;
    Engine::Handle<Engine::Transform> introPlace, simpleIntroPlace;
    Engine::Handle<Engine::Transform> frame;
    float goalHeight = 0, introHeight = 0;   // height of the frame with a goal, and with only an introduction
    Engine::RunningRoutine progressAnimation;
};

}  // namespace Corvex::Zuzivaz
