#pragma once

namespace Corvex {

// Rewards of a won level that are shown on the level map.
enum class MainScreenRewardType {
    Gold, Souvenir, Star, Watermark, BlueStar, EOC, SuperBomb, BattlePass, DailySpin, StreakEvent, MiniTournament, SuperStorm,
    PiggyGold
};

}  // namespace Corvex
