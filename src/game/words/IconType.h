#pragma once

namespace Corvex {

// Icons of goods and rewards.
enum class IconType {
    None, PowerUpBomb, PowerUpHint, BoostHighlight, BoostBombs, BoostScore, UnlimitedHearts,
    PowerUpShuffle = 8,
    Gold = 10, Gold10, Gold100, Gold1000,
    BoostBunny = 15, Jackpot, GoldStoreIcons, Souvenier, PiggyGold, TileSetTile, Heart, BattlePassTicket, Avatar, Frame,
    Shell, GoldenSpinTicket, Gate1Ticket, Gate2Ticket, Gate3Ticket, UnlimitedBoosterBomb, UnlimitedBoosterBunny,
    UnlimitedBoosterScore, PowerUpUndo, UnlimitedBoosterHighlight, Dart, BoostStorm, GoldPile1, GoldPile2, GoldPile3,
    GoldPile4, GoldPile5, GoldPile6,
};

}  // namespace Corvex
