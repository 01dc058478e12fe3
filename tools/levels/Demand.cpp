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

Demand GetDemand(const PlannedLevel& plan) {
    const auto next = std::ranges::find_if(milestones + 1, std::end(milestones) - 1,
                                           [&](const auto& milestone) { return milestone.number >= plan.number; });
    const auto& [number, before] = next[-1];
    const auto& after = next->demand;
    const double share = (plan.number - number) / (next->number - number);
    const auto& [size, ease] = waves[(plan.number - 1) % std::size(waves)];
    const bool isNew = !plan.newKinds.empty();
    return {
        .tileCount = std::lerp(before.tileCount, after.tileCount, share) * (isNew ? 0.8 : size),
        .layers = std::lerp(before.layers, after.layers, share),
        .winChance = isNew ? 1 : std::min(std::lerp(before.winChance, after.winChance, share) + ease, 1.0),
    };
}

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

    // The first suit gets half of the tiles. It changes with each level, so that players see all faces over time.
    const int largeCount = plan.number < 4 ? 2 : 3;
    const int quartets = static_cast<int>(std::lround((1 - GetDemand(plan).winChance) * 6));
    for (int i = 0; i < largeCount; ++i) {
        const auto& [count, forceQuartets] = largeSuits[(plan.number + i) % largeCount];
        const int tilesLeft = tileCount - suits.GetTotalFaces();
        suits.*count = i + 1 == largeCount ? tilesLeft : tilesLeft / 8 * 4;
        suits.*forceQuartets = i < quartets;
    }
    return suits;
}

}  // namespace Levels
