#pragma once

namespace Corvex {

// Everything that players can own. Unlimited goods are counted in minutes.
enum class GoodType {
    PowerUpBomb, PowerUpTime, PowerUpHint, PowerUpShuffle,
    BoostHighlight, BoostBombs, BoostScore, BoostBunny,
    Heart, UnlimitedHeart, ExtraHeart,
    Gold, PiggyGold, Shell = 14,
    BattlePassTicket, GoldenSpinTicket,
    UnlimitedBoostBomb, UnlimitedBoostScore, UnlimitedBoostBunny,
    PowerUpUndo, UnlimitedBoostHighlight, PowerUpDart, BoostStorm,
};

// Goods that are used immediately. Players never own them, so they only appear in analytics.
enum class ImmediateGoodType {
    PowerUpBombImmediate, PowerUpHintImmediate = 2, PowerUpShuffleImmediate,
    BoostHighlightImmediate, BoostBombsImmediate, BoostScoreImmediate, BoostBunnyImmediate,
    PowerUpUndoImmediate = 20,
};

}  // namespace Corvex
