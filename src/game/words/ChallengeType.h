#pragma once

#include <map>
#include <string_view>

namespace Corvex::Zuzivaz {

// What a daily challenge counts.
enum class ChallengeType {
    None, Score, Stars, Matches, Teddies, Trunks, GoldTiles, WinLevels, BlueStars, UsePowerUp, UseBoost, UseGold
};
inline std::map<std::string_view, ChallengeType> GetAliases(ChallengeType) { return {{"GoldMatches", ChallengeType::GoldTiles}}; }

}  // namespace Corvex::Zuzivaz
