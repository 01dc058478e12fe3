#pragma once

#include <functional>

#include "game/tutorials/MapTutorials.h"

namespace Corvex {

// What the tutorials of events are handed when they start. Most lead into a screen, which gives them the rest when it has
// opened:
//
//     if (auto* tutorial = FTUEManager::GetInstance()->GetCurrentFTUE<EventInfoFTUE>()) tutorial->infoButton = infoButton;
struct StreakEventFTUE {};
struct ChallengesFTUE : MenuButtonFTUE {};
struct PiggyBankFTUE : MenuButtonFTUE {};

struct EventInfoFTUE : MenuButtonFTUE {
    Engine::Handle<Engine::Button> infoButton;   // from its popup: explains more
};
struct SuperBoosterFTUE : EventInfoFTUE {};
struct SuperBoosterStormFTUE : EventInfoFTUE {};
struct BlueStarTournamentFTUE : EventInfoFTUE {};
struct FirstWinsTournamentFTUE : EventInfoFTUE {};

struct SpinFTUE : MenuButtonFTUE {
    Engine::Handle<Engine::Button> spinStartButton;   // from the wheel
    int internalStep = 0;                             // how often that has opened
};

struct BattlePassFTUE : MenuButtonFTUE {
    Engine::Handle<Engine::SceneObject> battlePassProgress, upgradeToFirstClass;   // from its page
    Engine::Handle<Engine::Button> battlePassFirstFreeRewardButton;
    std::function<void(std::function<void()> onClose)> showHelp;
};

struct TileSetsStartFTUE : MenuButtonFTUE {
    Engine::Handle<Engine::Button> playButton;   // from the events' page
};

}  // namespace Corvex
