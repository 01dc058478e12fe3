#pragma once

namespace Corvex {

// What a player can hold. Unlimited goods count minutes.
enum class GoodType {
    PowerUpBomb, PowerUpTime, PowerUpHint, PowerUpShuffle,
    BoostHighlight, BoostBombs, BoostScore, BoostBunny,
    Heart, UnlimitedHeart, ExtraHeart,
    Gold, PiggyGold, Shell = 14,
    BattlePassTicket, GoldenSpinTicket,
    UnlimitedBoostBomb, UnlimitedBoostScore, UnlimitedBoostBunny,
    PowerUpUndo, UnlimitedBoostHighlight, PowerUpDart, BoostStorm,
};

// Goods that are used at once, and only reported.
enum class ImmediateGoodType {
    PowerUpBombImmediate, PowerUpHintImmediate = 2, PowerUpShuffleImmediate,
    BoostHighlightImmediate, BoostBombsImmediate, BoostScoreImmediate, BoostBunnyImmediate,
    PowerUpUndoImmediate = 20,
};

}  // namespace Corvex
