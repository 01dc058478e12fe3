#pragma once

#include <functional>

#include "engine/graphics/Image.h"
#include "engine/ui/Button.h"
#include "game/events/microevents/MicroEventPopup.h"
#include "game/state/liveops/MicroEventsSetting.h"

namespace Corvex::Zuzivaz {

struct MicroEventPopupData : PopupDataBase {
    Placements reason = {};                  // where the popup is shown from
    std::shared_ptr<const MicroEvent> config;
    MicroEventSetting* setting = nullptr;
    std::function<void()> forceEndAction;    // when the player leaves an event that has nothing more to give
};

// Presents a micro event, which begins when the player first sees it. Later it shows how far he has come; a goal that he has
// reached is collected from here.
class PopupMicroEvent : public MicroEventPopup {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void UpdatePopup(const PopupData& newData) override;
    void OnUpdate() override;
    void OnFadedIn() override;

private:
    void Begin();
    void ShowArt();
    void ShowLayout();
    void ShowGoal();
    void ShowAllTexts();
    CommandLibrary::CommandEnumerator ShowProgress();
    void EnableClaimButtons();
    void Collect();
    void OnOkButtonClicked();
    void AfterClaim();
    void InfoButtonClicked();
    bool HasV4Layout() const { return config->infoId == "V4"; }   // all words: what it is, and one large button

    std::shared_ptr<MicroEventPopupData> data;
    Engine::Handle<Engine::Image> popupImage;
    Engine::Handle<Engine::SceneObject> banner;
    Engine::Handle<Engine::Text> topText, bottomText, introText, okText;
    Engine::Handle<Engine::Button> collectButton, okButton, claimedButton, letsGoButton, closeButton, infoButton, boxButton;
    Engine::Handle<Engine::Transform> introPlaceA, introPlaceB;
    Engine::Handle<Engine::Transform> frame;
    float goalHeight = 0, introHeight = 0;   // of the frame: fewer words need less
    Engine::RunningRoutine progress;
};

}  // namespace Corvex::Zuzivaz
