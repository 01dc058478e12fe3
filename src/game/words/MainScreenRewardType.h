#pragma once

namespace Corvex {

// What a won level may bring home to the level map.
enum class MainScreenRewardType {
    Gold, Souvenir, Star, Watermark, BlueStar, EOC, SuperBomb, BattlePass, DailySpin, StreakEvent, MiniTournament, SuperStorm,
    PiggyGold
};

}  // namespace Corvex
