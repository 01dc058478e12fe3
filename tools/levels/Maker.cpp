#include "Maker.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <optional>
#include <stdexcept>
#include <tuple>

#include <fmt/format.h>

#include "Demand.h"
#include "Hash.h"
#include "Layout.h"
#include "game/board/model/GameModel.h"
#include "game/board/sampling/SampleResult.h"
#include "game/board/sampling/Sampler.h"
#include "game/board/sampling/SamplerLogic.h"

namespace Levels {
namespace {

using namespace Corvex::Zuzivaz;

constexpr double maxRelief = 2.1;   // maximum number of tiles per visible tile. With more, players couldn't see enough.
constexpr float secondsForTile = 6;       // in levels with a time limit, which slow players can also meet
constexpr int timeSpecials = 2;           // in levels with a time limit
constexpr int scatteredOfKind = 2;        // bombs, and as many hints
constexpr int dealtDogs = 4;

// How many tiles of a kind a level has: one for every `tilesForOne` tiles, within these limits.
struct Amount {
    int tilesForOne;
    int minCount;
    int maxCount;
};
const std::map<Kind, Amount> amounts = {
    {Kind::Special, {22, 2, 4}},   {Kind::Seasons, {1, 4, 4}},     {Kind::Teddy, {20, 2, 7}},
    {Kind::Golden, {14, 4, 10}},   {Kind::Normal, {11, 3, 10}},    {Kind::Block, {24, 2, 6}},
    {Kind::Trunk, {14, 4, 8}},     {Kind::Super, {16, 2, 8}},      {Kind::Combo, {1, 2, 2}},
    {Kind::Bunny, {24, 2, 6}},     {Kind::OpaqueNormal, {12, 3, 10}}, {Kind::Friendly, {11, 4, 12}},
    {Kind::OpaqueSuper, {16, 2, 8}},  {Kind::BigTeddy, {40, 1, 3}},   {Kind::TwoTrunks, {14, 4, 8}},
    {Kind::Anchored, {1, 8, 8}},
};

bool Contains(const std::vector<Kind>& kinds, Kind kind) { return std::ranges::find(kinds, kind) != kinds.end(); }

// Adds the planned kinds of tiles. The first one covers all accents of the picture, such as its eyes, unless there are far too
// many. Returns false if there is too little room.
bool AddKinds(const PlannedLevel& plan, Layout& layout) {
    const int tileCount = static_cast<int>(layout.GetTiles().size());
    int accentsLeft = layout.CountAccents();
    for (const Kind kind : plan.kinds) {
        if (!amounts.contains(kind)) continue;   // this kind is added when the board is built
        const auto& [tilesForOne, minCount, maxCount] = amounts.at(kind);
        int count = std::clamp(tileCount / tilesForOne, minCount, maxCount);
        if (accentsLeft <= 2 * maxCount) count = std::max(count, accentsLeft);
        const int evenCount = count / 2 * 2;
        if (layout.Put(kind, evenCount, Contains(plan.newKinds, kind)) < minCount) return false;
        accentsLeft = 0;
    }
    layout.MakeFacesEven();
    return true;
}

// Creates a level from the picture. Each call gives another result, depending on `random`. Returns nothing if the planned kinds of
// tiles don't fit.
std::optional<LevelData> TryToMake(const PlannedLevel& plan, const Picture& picture, Random& random) {
    const Demand demand = GetDemand(plan);
    const double tileCount = std::min(demand.tileCount, maxRelief * static_cast<double>(picture.columns.size()));
    const int layers = static_cast<int>(std::lround(demand.layers));
    Layout layout(Raise(picture, static_cast<int>(tileCount), layers, random), random);
    if (!AddKinds(plan, layout)) return {};

    LevelData level;
    level.tileData = layout.GetTiles();
    std::ranges::sort(level.tileData, {}, [](const TileData& tile) {   // the order in level files
        const auto [x, y, z] = tile.bounds.position;
        return std::tuple(z, y, x);
    });
    const auto count = [&](auto member, auto value) {
        return static_cast<int>(std::ranges::count(level.tileData, value, member));
    };
    level.specialDefinition.bombSpecials = count(&TileData::specialType, SpecialType::Bomb);
    level.specialDefinition.hintSpecials = count(&TileData::specialType, SpecialType::Hint);
    level.specialDefinition.comboSpecials = count(&TileData::specialType, SpecialType::Combo);
    if (Contains(plan.kinds, Kind::Time)) {
        level.specialDefinition.timeSpecials = timeSpecials;
        level.timeToClear = std::ceil(static_cast<float>(level.tileData.size()) * secondsForTile / 10) * 10;
    }
    // Some special tiles and dogs aren't in the layout. They replace ordinary faces when the board is built.
    int faces = count(&TileData::type, TileType::Face) - count(&TileData::faceType, FaceType::Bunny) -
                level.specialDefinition.timeSpecials;
    if (Contains(plan.kinds, Kind::Scattered)) {
        level.specialDefinition.bombSpecials += scatteredOfKind;
        level.specialDefinition.hintSpecials += scatteredOfKind;
        faces -= 2 * scatteredOfKind;
    }
    const int dogs = Contains(plan.kinds, Kind::Dogs) ? dealtDogs : 0;
    if (dogs > 0) level.tags = {LevelDataTag::NewDogTile};
    level.tilesDefinition = ChooseSuits(faces - dogs, plan);
    level.tilesDefinition.dogs = dogs;
    level.curveValue = static_cast<float>(std::round(demand.winChance * 100) / 100);
    level.isHard = level.isMarkedHard = IsHard(plan);
    return level;
}

// Returns true if players can see at least one tile of each goal, so that they know what to look for. Any part of a large tile
// is enough to recognize it.
bool ShowsGoals(const GameModel& board) {
    const auto isHidden = [&](const TileRef& tile) {
        const auto& [position, size] = tile->GetBounds();
        return size.width > 2 ? board.IsTileCompletelyCovered(position) : tile->IsCovered();
    };
    for (const TileType goal : {TileType::Teddy, TileType::Golden, TileType::Trunk}) {
        TileList tiles = board.GetAvailableTiles();
        std::erase_if(tiles, [goal](const TileRef& tile) { return tile->GetType() != goal; });
        if (!tiles.empty() && std::ranges::all_of(tiles, isHidden)) return false;
    }
    return true;
}

// Returns true if most boards can be solved, a simple player wins some games, players can see their goals, and no tiles disappear
// before the first move.
bool IsGood(const LevelData& level) {
    constexpr int boards = 10, gamesOnBoard = 10;
    const Sampling::DumbSamplerLogic simplePlayer;
    int solvable = 0, won = 0;
    for (int seed = 1; seed <= boards; ++seed) {
        LevelData copy = level;
        const GameModel board(copy, {.seed = seed});
        const bool isComplete = board.GetAvailableTiles().size() == level.tileData.size();
        if (!isComplete || !ShowsGoals(board)) return false;
        solvable += board.IsSolvable();
        won += Sampling::Sampler(level, simplePlayer, /*createSolvableConfiguration=*/true).Sample(seed, gamesOnBoard).winAmount;
    }
    return solvable >= boards * 3 / 4 && won > 0;
}

}  // namespace

// Makes levels at random until one of them is good. Throws if no attempt succeeds.
LevelData MakeLevel(const PlannedLevel& plan, const Gallery& gallery) {
    constexpr int attempts = 100;
    const Picture picture = gallery.Compose(plan.picture);
    Random random(static_cast<std::int32_t>(Hash(plan.name)));
    std::string reason = "there is too little room";
    for (int i = 0; i < attempts; ++i) {
        try {
            const auto level = TryToMake(plan, picture, random);
            if (level && IsGood(*level)) return *level;
        } catch (const std::runtime_error& error) {   // for example if tiles block each other forever
            reason = error.what();
        }
    }
    throw std::runtime_error(fmt::format("{}, \"{}\": {}", plan.name, plan.picture, reason));
}

}  // namespace Levels
