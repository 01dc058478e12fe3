#include "game/tutorials/FTUEManager.h"

#include <algorithm>

namespace Corvex {

namespace {

// The first levels are played with the tiles alone. Then something new comes every few levels, and a first stock of it.
struct Introduction {
    GoodType good;
    WorldLevelIndex level;
    int stock = 0;
};
constexpr Introduction introductions[] = {
    {GoodType::PowerUpUndo, {0, 3}, 6},    {GoodType::PowerUpHint, {0, 4}, 6},  {GoodType::PowerUpBomb, {0, 6}, 3},
    {GoodType::PowerUpShuffle, {0, 8}, 3}, {GoodType::PowerUpDart, {0, 11}, 3}, {GoodType::BoostHighlight, {0, 13}},
    {GoodType::BoostBombs, {0, 16}},       {GoodType::BoostScore, {0, 19}},     {GoodType::BoostBunny, {0, 22}},
};

}  // namespace

WorldLevelIndex FTUEManager::GetGoodFtueIndex(GoodType type) const {
    const auto introduction = std::ranges::find(introductions, type, &Introduction::good);
    return introduction == std::end(introductions) ? WorldLevelIndex{-1, 0} : introduction->level;
}

std::map<GoodType, int> FTUEManager::GetFirstStock(WorldLevelIndex level) const {
    std::map<GoodType, int> stock;
    for (const Introduction& introduction : introductions) {
        if (introduction.level == level && introduction.stock > 0) stock[introduction.good] = introduction.stock;
    }
    return stock;
}

}  // namespace Corvex
