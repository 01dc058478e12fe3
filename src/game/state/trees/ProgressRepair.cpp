#include <algorithm>

#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/extensions/JsonExtension.h"
#include "game/state/trees/UserProgress.h"
#include "game/words/StandardCity.h"

namespace Corvex {

using City = ContentContainer::City;

namespace {

// Results for levels that the player must have won, but that have no results.
constexpr int repairedScore = 1000, repairedStars = 3, repairedWins = 1;

// Returns false for positions that can't exist. The map wouldn't open with them.
bool IsPossible(WorldLevelIndex place) {
    const bool isInCity =
        0 <= place.worldIndex && place.worldIndex < StandardCity::maxCities && place.levelIndex < StandardCity::maxLevels;
    return place.levelIndex >= 0 && (isInCity || place.worldIndex == WorldLevelIndex::endOfContentWorld);
}

}  // namespace

ProgressRepairData UserProgress::Repair() {
    ProgressRepairData data;
    data.progressBefore = TakeSnapshot();

    RepairPlace(data);

    std::vector<int> worldsRepaired;
    for (const City* city : GetConfiguration().GetCities(true)) {
        // Skip the player's own city if it is shorter than it was, because its gates are at different levels now.
        const bool isTooShort = (city->cityId == GetMaxWorld() && !GetMaxCity()) ||
                                    (city->cityId == GetOwnPlace().worldIndex && IsInSubstituteCity());
        if (city->cityId > GetMaxWorld() || isTooShort) continue;
        const int countBefore = data.CountRepairs();
        RepairGates(*city, data);
        RepairLevels(*city, data);
        if (data.CountRepairs() > countBefore) worldsRepaired.push_back(city->cityId);
    }

    data.progressAfter = TakeSnapshot();
    data.worldsRepaired = Extension::JsonExtension::ToJson(worldsRepaired);
    return data;
}

void UserProgress::SetOwnPlace(WorldLevelIndex place) {
    ownWorld.SetValue(place.worldIndex);
    ownLevel.SetValue(place.levelIndex);
}

// Returns the player to their own city, and resets all later cities.
void UserProgress::ReturnToOwnCity() {
    const WorldLevelIndex place = GetOwnPlace(), engaged = std::min(GetMaxEngaged(), place);
    for (WorldSetting& world : worlds) {
        if (world.GetWorldId() <= place.worldIndex) continue;
        for (LevelSetting& level : world.GetLevels()) level.Reset();
        world.GetCollection().Reset();
    }
    SetMaxWorld(place.worldIndex);
    SetMaxLevel(place.levelIndex);
    maxEngagedWorld.SetValue(engaged.worldIndex);
    maxEngagedIndex.SetValue(engaged.levelIndex);
    SetOwnPlace({});
}

void UserProgress::RepairPlace(ProgressRepairData& data) {
    if (!IsPossible(GetOwnPlace())) SetOwnPlace({});
    if (!IsPossible(GetMaxEngaged())) {   // without a position, GetMaxEngaged() uses `maxEngagedLevel`
        maxEngagedWorld.Reset();
        maxEngagedIndex.Reset();
    }

    const City* own = IsInSubstituteCity() ? GetConfiguration().GetCity(GetOwnPlace().worldIndex) : nullptr;
    if (own && GetOwnPlace().levelIndex < own->levelCount) {
        ReturnToOwnCity();
        data.maxProgressRepaired = true;
    }

    WorldLevelIndex place = GetMax();
    if (!IsPossible(place) || std::max(place, WorldLevelIndex()) < GetMaxEngaged()) place = GetMaxEngaged();

    // An A/B test may have shortened the city, so that it ends before this level. The player then continues in the next city. For
    // example, level 25 of a city that now has 20 levels becomes level 5 of the next city.
    const City* city = GetConfiguration().GetCity(place.worldIndex);
    const bool isBeyond = city && city->levelCount > 0 && place.levelIndex >= city->levelCount &&
                          GetConfiguration().GetNextCity(place.worldIndex);
    if (isBeyond) {
        if (!IsInSubstituteCity()) SetOwnPlace(place);
        place = GetConfiguration().GetWorldLevelIndex(city->startLevelIndex + place.levelIndex);
    }

    if (place == GetMax()) return;
    SetMaxWorld(place.worldIndex);
    SetMaxLevel(place.levelIndex);
    data.maxProgressRepaired = true;
}

void UserProgress::RepairGates(const City& city, ProgressRepairData& data) {
    CollectionSetting& collection = GetWorld(city.cityId).GetCollection();
    int levelAfterLastGate = 0;
    for (int gate = 0; gate < city.GetGateCount(); ++gate) {
        const int gateLevel = city.GetLevelIndexForGate(gate);
        if (WorldLevelIndex{city.cityId, gateLevel} < GetMax()) {
            if (!collection.GetGateClaimed(gate)) {
                collection.SetGateClaimed(gate, true);
                ++data.gatesRepaired;
            }
            for (const int index : city.GetCollectablesIndicesForGateNonCache(gate)) {
                if (collection.GetCollectables()[index].GetClaimed()) continue;
                collection.ClaimCollectable(index, city);
                ++data.collectablesRepaired;
            }
        } else if (!collection.GetGateClaimed(gate) && collection.GetGateCollectables(city, gate) == 0) {
            // The player has won levels before this gate, but has no souvenirs from them.
            for (int level = levelAfterLastGate; level < std::min(GetMaxLevel(), gateLevel); ++level) {
                for (const int index :
                     collection.GetCollectables(city, city.cityId, level, gate, {.newLevelUnlocked = true})) {
                    collection.IncreaseCollectableAmount(index, 1, city);
                }
            }
        }
        levelAfterLastGate = gateLevel;
    }
}

void UserProgress::RepairLevels(const City& city, ProgressRepairData& data) {
    for (int index = 0; index < city.levelCount; ++index) {
        LevelSetting& level = GetWorld(city.cityId).GetLevels()[index];
        const auto place = WorldLevelIndex{city.cityId, index} <=> GetMax();
        if (place < 0) {
            if (level.GetMaxScore() < 1) level.SetMaxScore(repairedScore), ++data.maxScoresRepaired;
            if (level.GetStarCount() < 1) level.SetStarCount(repairedStars), ++data.starCountsRepaired;
            if (level.GetWinCount() < 1) level.SetWinCount(repairedWins), ++data.winCountsRepaired;
        } else if (place > 0 && level.IsModified()) {
            level.Reset();
            ++data.levelAfterMaxProgressRepaired;
        }
    }
}

std::optional<ProgressRepairData::ProgressSnapshopt> UserProgress::TakeSnapshot() {
    try {
        WorldSetting& world = GetCurrentWorld();
        const bool isAtEnd = &world == &eocWorld;
        return {{
            .maxEngangedLevel = GetMaxEngagedLevel(),
            .goldenStars = GetStarCount(),
            .souvenirs = GetCollectablesCount(),
            .currentWorld = world.GetWorldId(),
            .currentLevel = isAtEnd ? eocWorld.GetEOCLevelIndex().GetValue() : world.GetCurrentLevel().GetIndex(),
        }};
    } catch (...) {
        Engine::Log::WriteException(std::current_exception(), "while reading the player's progress");
        return {};
    }
}

}  // namespace Corvex
