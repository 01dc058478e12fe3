#pragma once

#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex {

// Starts, shows and ends timed events when the player is on the level map. MapVisits.cpp calls these functions one after another.
struct EventNews {
    using CommandEnumerator = CommandLibrary::CommandEnumerator;

    static CommandEnumerator ShowLateGifts();     // rewards that couldn't be shown when the player earned them
    static CommandEnumerator TryShowStreakEvent();
    static CommandEnumerator TryShowSuperBoosterEvent();
    static CommandEnumerator ShowGiftOfDay();     // shows the popup with the gift of the day
    static CommandEnumerator CheckForPiggySale();
    static CommandEnumerator TryToShowSurvey();

    // The following functions start events that have no popup.
    static CommandEnumerator BeginPiggySale();
    static CommandEnumerator TuneLevels();     // starts events that change the difficulty of levels, or give boosters for videos
    static CommandEnumerator ChooseCities();   // starts an experiment with shorter cities
};

}  // namespace Corvex
