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

// Makes all results consistent with the player's furthest level. They can differ if the configuration has changed, or because of
// data from older versions and other devices. Returns what was changed, for analytics.
ProgressRepairData UserProgress::Repair() {
    ProgressRepairData data;
    data.progressBefore = TakeSnapshot();

    RepairPlace(data);

    std::vector<int> worldsRepaired;
    for (const City* city : GetConfiguration().GetCities(/*releasedContentOnly=*/true)) {
        if (city->cityId > GetMaxWorld()) continue;
        // An A/B test can make the player's city shorter for a while. Its gates are at different levels then. So don't change
        // anything in this city, whether the player is still there, or has moved to another city and will return.
        const bool isFurthestCity = city->cityId == GetMaxWorld();
        const bool isTooShort = isFurthestCity && GetMaxLevel() >= city->levelCount;
        const bool willPlayerReturn = IsInSubstituteCity() && city->cityId == GetReturnPlace().worldIndex;
        if (isTooShort || willPlayerReturn) continue;
        const int countBefore = data.CountRepairs();
        RepairGates(*city, data);
        RepairLevels(*city, data);
        if (data.CountRepairs() > countBefore) worldsRepaired.push_back(city->cityId);
    }

    data.progressAfter = TakeSnapshot();
    data.worldsRepaired = Extension::JsonExtension::ToJson(worldsRepaired);
    return data;
}

void UserProgress::SetReturnPlace(WorldLevelIndex place) {
    ownWorld.SetValue(place.worldIndex);
    ownLevel.SetValue(place.levelIndex);
}

// While the player's own city is missing from the configuration, or too short, they play in a later one. Called when their own city
// is back. Returns them to the level that they had reached there, and resets all later cities.
void UserProgress::ReturnToOwnCity() {
    const WorldLevelIndex ownPlace = GetReturnPlace();
    // Levels that they have started in the later city no longer count.
    const WorldLevelIndex furthestStarted = std::min(GetFurthestStarted(), ownPlace);
    for (WorldSetting& world : worlds) {
        if (world.GetWorldId() <= ownPlace.worldIndex) continue;
        for (LevelSetting& level : world.GetLevels()) level.Reset();
        world.GetCollection().Reset();
    }
    SetMaxWorld(ownPlace.worldIndex);
    SetMaxLevel(ownPlace.levelIndex);
    maxEngagedWorld.SetValue(furthestStarted.worldIndex);
    maxEngagedIndex.SetValue(furthestStarted.levelIndex);
    SetReturnPlace({});
}

// Resets saved levels that can't exist: the level to which the player returns when their own city is available again, and the
// furthest level that they have ever started.
void UserProgress::ResetImpossiblePlaces() {
    if (!IsPossible(GetReturnPlace())) SetReturnPlace({});
    // The number of this level is also saved. After the reset, GetFurthestStarted() finds the level by its number.
    if (!IsPossible(GetFurthestStarted())) {
        maxEngagedWorld.Reset();
        maxEngagedIndex.Reset();
    }
}

// Returns true if the player is in a substitute city, and the level that they had reached in their own city exists again.
bool UserProgress::CanReturnToOwnCity() const {
    const City* ownCity = IsInSubstituteCity() ? GetConfiguration().GetCity(GetReturnPlace().worldIndex) : nullptr;
    return ownCity && GetReturnPlace().levelIndex < ownCity->levelCount;
}

// Returns the level at which the player continues if their city has fewer levels now, because of an A/B test. For example, level 25
// of a city that now has 20 levels becomes level 5 of the next city. Remembers the original level, so that they can return. Returns
// `place` itself if it still exists.
WorldLevelIndex UserProgress::LeaveShortenedCity(WorldLevelIndex place) {
    const City* city = GetConfiguration().GetCity(place.worldIndex);
    const bool isBeyondCity = city && city->levelCount > 0 && place.levelIndex >= city->levelCount &&
                              GetConfiguration().GetNextCity(place.worldIndex);
    if (!isBeyondCity) return place;
    if (!IsInSubstituteCity()) SetReturnPlace(place);
    return GetConfiguration().GetWorldLevelIndex(city->startLevelIndex + place.levelIndex);
}

// Corrects the player's furthest level, GetMax(). It must exist, and can't be before the furthest one that they have ever started.
// Each step uses what the steps before it have repaired.
void UserProgress::RepairPlace(ProgressRepairData& data) {
    ResetImpossiblePlaces();
    if (CanReturnToOwnCity()) {
        ReturnToOwnCity();
        data.maxProgressRepaired = true;
    }

    WorldLevelIndex furthest = GetMax();
    const WorldLevelIndex firstLevel;
    const bool hasLeftFirstLevel = GetFurthestStarted() > firstLevel;
    const bool isTooEarly = hasLeftFirstLevel && furthest < GetFurthestStarted();
    if (!IsPossible(furthest) || isTooEarly) furthest = GetFurthestStarted();
    // If the city has fewer levels now, the player continues in the next one.
    furthest = LeaveShortenedCity(furthest);

    if (furthest == GetMax()) return;
    SetMaxWorld(furthest.worldIndex);
    SetMaxLevel(furthest.levelIndex);
    data.maxProgressRepaired = true;
}

// Corrects the gates and souvenirs of a city, so that they fit the player's furthest level.
void UserProgress::RepairGates(const City& city, ProgressRepairData& data) {
    int previousGateLevel = 0;
    for (int gate = 0; gate < city.GetGateCount(); ++gate) {
        const int gateLevel = city.GetLevelIndexForGate(gate);   // the last level before the gate
        const bool hasPassedGate = WorldLevelIndex{city.cityId, gateLevel} < GetMax();
        if (hasPassedGate) {
            RepairPassedGate(city, gate, data);
        } else {
            // The gate is still ahead. Only levels that the player has won give souvenirs for it.
            GrantMissedSouvenirs(city, gate, /*beginLevel=*/previousGateLevel, /*endLevel=*/gateLevel);
        }
        previousGateLevel = gateLevel;
    }
}

// Called for a gate that the player must have passed. Opens it if it is closed, and gives them the souvenirs that it needs.
void UserProgress::RepairPassedGate(const City& city, int gate, ProgressRepairData& data) {
    CollectionSetting& collection = GetWorld(city.cityId).GetCollection();
    if (!collection.GetGateClaimed(gate)) {
        collection.SetGateClaimed(gate, /*gateOnly=*/true);
        ++data.gatesRepaired;
    }
    for (const int souvenir : city.CalculateCollectableIndicesForGate(gate)) {
        if (collection.GetCollectables()[souvenir].GetClaimed()) continue;
        collection.ClaimCollectable(souvenir, city);
        ++data.collectablesRepaired;
    }
}

// Repairs a saved game without any souvenirs for a gate that the player hasn't passed yet. If they have won levels before this
// gate, gives them the souvenirs for these levels: from `beginLevel` up to, but not including, `endLevel`.
void UserProgress::GrantMissedSouvenirs(const City& city, int gate, int beginLevel, int endLevel) {
    CollectionSetting& collection = GetWorld(city.cityId).GetCollection();
    if (collection.GetGateClaimed(gate) || collection.GetGateCollectables(city, gate) != 0) return;
    const ProgressStruct firstWin{.newLevelUnlocked = true};   // the souvenirs are the same as for the first win in each level
    for (int level = beginLevel; level < std::min(endLevel, GetMaxLevel()); ++level) {
        for (const int souvenir : collection.ChooseSouvenirs(city, city.cityId, level, gate, firstWin)) {
            collection.IncreaseCollectableAmount(souvenir, 1, city);
        }
    }
}

// Gives results to levels that the player must have won, and resets levels that they can't have reached.
void UserProgress::RepairLevels(const City& city, ProgressRepairData& data) {
    for (int index = 0; index < city.levelCount; ++index) {
        LevelSetting& level = GetWorld(city.cityId).GetLevels()[index];
        const WorldLevelIndex place{city.cityId, index};
        if (place < GetMax()) {
            if (level.GetMaxScore() < 1) {
                level.SetMaxScore(repairedScore);
                ++data.maxScoresRepaired;
            }
            if (level.GetStarCount() < 1) {
                level.SetStarCount(repairedStars);
                ++data.starCountsRepaired;
            }
            if (level.GetWinCount() < 1) {
                level.SetWinCount(repairedWins);
                ++data.winCountsRepaired;
            }
        } else if (place > GetMax() && level.IsModified()) {
            level.Reset();
            ++data.levelAfterMaxProgressRepaired;
        }
    }
}

// Returns how far the player is, for analytics. The result is empty if the progress can't be read. The misspelt name
// `maxEngangedLevel` is part of the report.
std::optional<ProgressRepairData::ProgressSnapshopt> UserProgress::TakeSnapshot() {
    try {
        WorldSetting& world = GetCurrentWorld();
        const bool isAtFestival = &world == &eocWorld;
        return {{
            .maxEngangedLevel = GetMaxEngagedLevel(),
            .goldenStars = GetStarCount(),
            .souvenirs = GetCollectablesCount(),
            .currentWorld = world.GetWorldId(),
            .currentLevel = isAtFestival ? eocWorld.GetEOCLevelIndex().GetValue() : world.GetCurrentLevel().GetIndex(),
        }};
    } catch (...) {
        Engine::Log::WriteException(std::current_exception(), "while reading the player's progress");
        return {};
    }
}

}  // namespace Corvex
