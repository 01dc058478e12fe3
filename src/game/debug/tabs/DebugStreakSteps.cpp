#include "engine/scene/Fields.h"
#include "engine/text/Text.h"
#include "game/analytics/hub/ScreenObserver.h"
#include "game/debug/DebugMenuTab.h"
#include "game/events/streak/PopupStreakEvent.h"
#include "game/events/streak/PopupStreakEventInfo.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/maps/world/WorldMapMenu.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/events/StreakEventSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex {

// Simulates won and lost levels of the streak event (the lighthouse). It is a part of the main tab.
class DebugStreakSteps : public DebugMenuTab {
public:
    // Shows on the two buttons what they would change, or why they don't work now. The numbers are the steps that the player
    // hasn't seen yet, and the balloons that still keep them from falling.
    void Refresh() override {
        const StreakEventSetting& event = GetEvent();
        const std::string obstacle = FindObstacle();
        if (!obstacle.empty()) {
            streakEventWinText->SetText(obstacle);
            streakEventLoseText->SetText(obstacle);
            return;
        }
        const int unseenSteps = std::abs(event.GetCurrentFloor() - event.GetLastSeenFloor());
        streakEventWinText->SetText(fmt::format("Streak Event: Win({})++", unseenSteps));
        streakEventLoseText->SetText(event.GetNoFallBack() ? "Streak Event: No FallBack"
                                                           : fmt::format("Streak Event: Lose({})--", event.GetBalloonsLeft()));
    }
    // Changes the event as if the player had won a level, or lost one if `increase` is false.
    void UpdateStreakEvent(bool increase) {
        StreakEventSetting& event = GetEvent();
        if (!CanMapShowSteps() || !event.IsActive()) return;
        // In the game, the player sees each change on the map before they can play the next level.
        const bool mustMapShowLastChange = event.GetRequireVisualUpdate();
        if (!mustMapShowLastChange && increase) event.ClimbOneFloor();
        if (!mustMapShowLastChange && !increase) event.LoseBalloon();
        Refresh();
    }

    void Describe(Engine::Fields& fields) override {
        DebugMenuTab::Describe(fields);
        AUTHORED(fields, streakEventWinText, streakEventLoseText);
        fields.AddMethod("UpdateStreakEvent", &DebugStreakSteps::UpdateStreakEvent);
    }

private:
    static StreakEventSetting& GetEvent() { return GetPlayer().GetProgress().GetEvent<StreakEventSetting>(); }

    // Returns why the event can't be changed now, or an empty text if it can.
    static std::string FindObstacle() {
        const StreakEventSetting& event = GetEvent();
        if (!event.IsActive()) return "Streak Event: Inactive";
        if (event.GetHasSeenEventCompleted()) return "Streak Event: Completed";
        if (!CanMapShowSteps()) return "Streak Event: Not on valid map screen";
        // The message asks the tester to close this menu, leave the game, and come back. The popup then shows the last change.
        const bool mustPopupOpenFirst = event.GetRequireVisualUpdate();
        if (mustPopupOpenFirst) return "Streak Event: Reached/Fall Close Debug and Refocus";
        return {};
    }

    // Tells whether the map can show how the player goes forward or back in the event. That isn't possible outside the map of a
    // city, and while one of the event's own popups is open: the popup would still show the old step.
    static bool CanMapShowSteps() {
        const auto popup = Popup::PopupManager::IsNull() ? nullptr : Popup::PopupManager::GetInstance().GetCurrentPopup().Get();
        return DataFramework::Get<ScreenObserver>()->GetCurrentSceneName() == "MenuScene" && !WorldMapMenu::IsActive() &&
               !dynamic_cast<Zuzivaz::PopupStreakEvent*>(popup) && !dynamic_cast<Zuzivaz::PopupStreakEventInfo*>(popup) &&
               !dynamic_cast<Zuzivaz::PopupStreakEventIntro*>(popup);
    }

    Engine::Handle<Engine::Text> streakEventWinText, streakEventLoseText;
};
REGISTER_COMPONENT(DebugStreakSteps)

}  // namespace Corvex
