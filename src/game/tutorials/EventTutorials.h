#pragma once

#include <functional>

#include "game/tutorials/MapTutorials.h"

namespace Corvex {

// Parameters of the tutorials about events. Most of these tutorials lead the player to another screen. When that screen opens, it
// sets the remaining parameters:
//
//     if (auto* tutorial = FTUEManager::GetInstance()->GetCurrentFTUE<EventInfoFTUE>()) tutorial->infoButton = infoButton;
struct StreakEventFTUE {};
struct ChallengesFTUE : MenuButtonFTUE {};
struct PiggyBankFTUE : MenuButtonFTUE {};

struct EventInfoFTUE : MenuButtonFTUE {
    Engine::Handle<Engine::Button> infoButton;   // set by the event's popup
};
struct SuperBoosterFTUE : EventInfoFTUE {};
struct SuperBoosterStormFTUE : EventInfoFTUE {};
struct BlueStarTournamentFTUE : EventInfoFTUE {};
struct FirstWinsTournamentFTUE : EventInfoFTUE {};

struct SpinFTUE : MenuButtonFTUE {
    Engine::Handle<Engine::Button> spinStartButton;   // set by each wheel's popup
    int internalStep = 0;                             // 1 when the daily wheel has opened, 2 when the golden wheel has opened, too
};

struct BattlePassFTUE : MenuButtonFTUE {
    // All set by PopupBattlePassPage.
    Engine::Handle<Engine::SceneObject> battlePassProgress, upgradeToFirstClass;
    Engine::Handle<Engine::Button> battlePassFirstFreeRewardButton;
    std::function<void(std::function<void()> onClose)> showHelp;
};

struct TileSetsStartFTUE : MenuButtonFTUE {
    Engine::Handle<Engine::Button> playButton;   // set by the events page
};

}  // namespace Corvex
