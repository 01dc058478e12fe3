#pragma once

#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex {

// What the events show on the level map when it is their turn: each begins if it is due, tells how far the player has come,
// and ends.
struct EventNews {
    using CommandEnumerator = CommandLibrary::CommandEnumerator;

    static CommandEnumerator ShowLateGifts();     // of events that had ended before he was back
    static CommandEnumerator TryShowStreakEvent();
    static CommandEnumerator TryShowSuperBoosterEvent();
    static CommandEnumerator AttemptComeback();   // the gift of the day
    static bool IsComebackAwaited();              // nobody has said yet whether there is one
    static CommandEnumerator CheckForPiggySale();
    static CommandEnumerator TryToShowSurvey();

    // Nothing opens for these: a price tag on the piggy bank, how hard levels are, which booster a video gives, and which
    // players get shorter cities.
    static CommandEnumerator BeginPiggySale();
    static CommandEnumerator TuneLevels();
    static CommandEnumerator ChooseCities();
};

}  // namespace Corvex
