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
    // In this event, players climb a lighthouse by winning levels. Each lost level costs a balloon, and without balloons they fall.
    // Testers have two buttons that act as if the player had won ("++") or lost ("--") a level.
    //
    // Updates the texts on these buttons: how many floors the player has climbed or fallen since the game last showed the
    // lighthouse, and how many balloons they have. If the buttons don't work now, the texts tell why.
    void Refresh() override {
        const StreakEventSetting& event = GetEvent();
        const std::string obstacle = FindObstacle();
        if (!obstacle.empty()) {
            streakEventWinText->SetText(obstacle);
            streakEventLoseText->SetText(obstacle);
            return;
        }
        const int unseenFloors = std::abs(event.GetCurrentFloor() - event.GetLastSeenFloor());
        streakEventWinText->SetText(fmt::format("Streak Event: Win({})++", unseenFloors));
        const bool canPlayerFall = !event.GetNoFallBack();   // in some of these events, lost levels cost nothing
        streakEventLoseText->SetText(canPlayerFall ? fmt::format("Streak Event: Lose({})--", event.GetBalloonsLeft())
                                                   : "Streak Event: No FallBack");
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
        LIST_FIELDS(fields, streakEventWinText, streakEventLoseText);
        fields.AddMethod("UpdateStreakEvent", &DebugStreakSteps::UpdateStreakEvent);
    }

private:
    static StreakEventSetting& GetEvent() { return GetPlayer().GetProgress().GetEvent<StreakEventSetting>(); }

    // In this event, players climb a lighthouse by winning levels. Testers can act as if the player had won or lost a level. If
    // something prevents that now, returns a text that tells them what. Otherwise, the text is empty.
    static std::string FindObstacle() {
        const StreakEventSetting& event = GetEvent();
        if (!event.IsActive()) return "Streak Event: Inactive";
        if (event.GetHasSeenEventCompleted()) return "Streak Event: Completed";
        if (!CanMapShowSteps()) return "Streak Event: Not on valid map screen";
        // The map must show the last change before the next one. It does that when players return to the game. So the tester has to
        // close the debug menu, leave the game, and come back ("Refocus").
        const bool mustShowLastChange = event.GetRequireVisualUpdate();
        if (mustShowLastChange) return "Streak Event: Reached/Fall Close Debug and Refocus";
        return {};
    }

    // Testers can change how far the player has come in this event. Returns true if the game can show such a change now. It does
    // that on the map of a city. But if a popup of this event is already open there, it would still show the old state.
    static bool CanMapShowSteps() {
        const bool isMenuOpen = DataFramework::Get<ScreenObserver>()->GetCurrentSceneName() == "MenuScene";
        const bool isCityShown = isMenuOpen && !WorldMapMenu::IsActive();   // the menu shows either a city or the whole world
        return isCityShown && !IsPopupOfEventOpen();
    }
    static bool IsPopupOfEventOpen() {
        if (Popup::PopupManager::IsNull()) return false;
        const auto popup = Popup::PopupManager::GetInstance().GetCurrentPopup().Get();
        return dynamic_cast<Zuzivaz::PopupStreakEvent*>(popup) || dynamic_cast<Zuzivaz::PopupStreakEventInfo*>(popup) ||
               dynamic_cast<Zuzivaz::PopupStreakEventIntro*>(popup);
    }

    Engine::Handle<Engine::Text> streakEventWinText, streakEventLoseText;
};
REGISTER_COMPONENT(DebugStreakSteps)

}  // namespace Corvex
