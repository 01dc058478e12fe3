#include "Demand.h"

#include <algorithm>
#include <cmath>
#include <iterator>

namespace Levels {
namespace {

using Corvex::Zuzivaz::TilesDefinition;

// Requirements for some levels. The values for other levels are interpolated.
constexpr struct {
    double number;
    Demand demand;
} milestones[] = {
    {1, {20, 2, 1}},       {5, {28, 2, 0.98}},    {10, {42, 2.6, 0.95}}, {20, {56, 3, 0.88}},    {40, {72, 3.5, 0.8}},
    {60, {82, 4, 0.74}},   {120, {98, 5, 0.64}},  {180, {110, 5.5, 0.56}}, {240, {120, 6, 0.5}},
};

// How the levels of a wave differ from the interpolated values: a factor for the number of tiles, and a change of the win chance.
constexpr struct {
    double size;
    double ease;
} waves[] = {{0.85, 0.12}, {0.9, 0.09}, {0.95, 0.05}, {1, 0.01}, {1.05, -0.04},
             {0.9, 0.07},  {0.95, 0.03}, {1, -0.01},  {1.05, -0.05}, {1.3, -0.25}};

constexpr int firstHardLevel = 20;

}  // namespace

bool IsHard(const PlannedLevel& plan) {
    return plan.number >= firstHardLevel && plan.number % static_cast<int>(std::size(waves)) == 0;
}

// Returns how large and how difficult a level should be. This depends on its number, and on its place in a wave of ten levels.
// Levels that introduce a new kind of tiles are small and easy.
Demand GetDemand(const PlannedLevel& plan) {
    const auto nextMilestone = std::ranges::find_if(milestones + 1, std::end(milestones) - 1,
                                                    [&](const auto& milestone) { return milestone.number >= plan.number; });
    const auto& [startNumber, start] = nextMilestone[-1];
    const auto& [endNumber, end] = *nextMilestone;
    const double progress = (plan.number - startNumber) / (endNumber - startNumber);
    const auto& [size, ease] = waves[(plan.number - 1) % std::size(waves)];
    const bool hasNewKind = !plan.newKinds.empty();
    return {
        .tileCount = std::lerp(start.tileCount, end.tileCount, progress) * (hasNewKind ? 0.8 : size),
        .layers = std::lerp(start.layers, end.layers, progress),
        .winChance = hasNewKind ? 1 : std::min(std::lerp(start.winChance, end.winChance, progress) + ease, 1.0),
    };
}

// Distributes the tiles among the suits, which are groups of faces such as dots and winds. Large suits fill the board. Small suits
// join them when the player has reached certain levels.
TilesDefinition ChooseSuits(int tileCount, const PlannedLevel& plan) {
    using T = TilesDefinition;
    constexpr struct {
        int T::*count;
        int fromLevel;
        int tiles;
    } smallSuits[] = {{&T::winds, 7, 4}, {&T::dragons, 13, 4}, {&T::winds, 30, 4}, {&T::dragons, 45, 2}};
    constexpr struct {
        int T::*count;
        bool T::*forceQuartets;
    } largeSuits[] = {{&T::dots, &T::forceDotsQuartets},
                      {&T::bamboo, &T::forceBambooQuartets},
                      {&T::characters, &T::forceCharactersQuartets}};

    T suits = {.dots = 0, .bamboo = 0, .characters = 0, .winds = 0, .dragons = 0, .flowers = 0, .seasons = 0};
    if (plan.knownKinds.contains(Kind::Seasons)) suits.flowers = suits.seasons = 4;
    for (const auto& [count, fromLevel, tiles] : smallSuits) {
        if (plan.number >= fromLevel && !IsHard(plan)) suits.*count += tiles;
    }

    // Each suit gets half of the remaining tiles, and the last one gets the rest. The order changes with each level, so that
    // players see all faces over time.
    const int largeCount = plan.number < 4 ? 2 : 3;
    // In these suits, each face occurs four times. Players then have to decide which two tiles to match, so the level is harder.
    // If only half of the games should be won, this applies to all three suits.
    const int suitsWithQuartets = static_cast<int>(std::lround((1 - GetDemand(plan).winChance) * 6));
    for (int i = 0; i < largeCount; ++i) {
        const auto& [count, forceQuartets] = largeSuits[(plan.number + i) % largeCount];
        const int tilesLeft = tileCount - suits.GetTotalFaces();
        const int halfInQuartets = tilesLeft / 8 * 4;   // in complete groups of four
        const bool isLast = i + 1 == largeCount;
        suits.*count = isLast ? tilesLeft : halfInQuartets;
        suits.*forceQuartets = i < suitsWithQuartets;
    }
    return suits;
}

}  // namespace Levels
