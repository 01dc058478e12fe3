#pragma once

namespace Corvex {

enum class BattlePassState {
    Idle,                  // no pass runs for the player
    InCurrentBattlePass,
    InLastBattlePass,      // it is over, and what was reached in it is still to be handed out
    OfflineWithoutConfig   // nobody knows yet
};

// What a bar of the pass shows, and with it, what was seen of the points.
enum class BattlePassProgressType { ShowIncreaseAnimationInGame, ShowIncreaseAnimationInPage, ShowCurrentProgress };

}  // namespace Corvex
