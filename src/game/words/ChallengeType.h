#pragma once

namespace Corvex::Zuzivaz {

// What a daily challenge counts.
enum class ChallengeType {
    None, Score, Stars, Matches, Teddies, Trunks, GoldTiles, WinLevels, BlueStars, UsePowerUp, UseBoost, UseGold
};

}  // namespace Corvex::Zuzivaz
