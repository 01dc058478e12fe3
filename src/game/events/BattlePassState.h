#pragma once

namespace Corvex {

enum class BattlePassState {
    Idle,      // no pass is running
    Running,
    Ended,     // the pass is over, but the rewards that the player hasn't claimed are still to be granted
    Unknown    // the backend hasn't sent the calendar yet
};

// What a progress bar of the pass shows: the points from the level just played, all points since the player last opened the pass's
// page, or only the current points.
enum class BattlePassProgressType { ShowIncreaseAnimationInGame, ShowIncreaseAnimationInPage, ShowCurrentProgress };

}  // namespace Corvex
