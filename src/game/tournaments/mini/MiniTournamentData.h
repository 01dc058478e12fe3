#pragma once

#include <string>

#include "game/popups/framework/PopupData.h"

namespace Corvex::Zuzivaz {

// What the race's popups are opened with.
struct MiniTournamentIntroPopupData : PopupDataBase {
    int currentStage = 0;
    bool fromGamePlay = false;   // after a lost level, which then goes on by itself
};
struct MiniTournamentHelpPUData : PopupDataBase {
    bool fromIntroPopup = false;
};
struct MiniTournamentEventPUData : PopupDataBase {
    int currentStage = 0;
    bool playerWin = false;
};
struct MiniTournamentEndPUData : PopupDataBase {
    std::string rewardId;        // of a bundle that the player has been given; empty: none
};
struct MiniTournamentLostPUData : MiniTournamentEndPUData {};

}  // namespace Corvex::Zuzivaz
