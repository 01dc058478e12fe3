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
        // Skip the player's own city if it is shorter than it was, because its gates are at different levels now.
        const bool isFurthestAndTooShort = city->cityId == GetMaxWorld() && !GetMaxCity();   // null if the level doesn't exist
        const bool isReplaced = IsInSubstituteCity() && city->cityId == GetOwnPlace().worldIndex;
        if (isFurthestAndTooShort || isReplaced) continue;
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

// While the player's own city is missing from the configuration, or too short, they play in a substitute city. Returns them to the
// level that they had reached in their own city, and resets all later cities.
void UserProgress::ReturnToOwnCity() {
    const WorldLevelIndex ownPlace = GetOwnPlace();
    const WorldLevelIndex furthestStarted = std::min(GetMaxEngaged(), ownPlace);
    for (WorldSetting& world : worlds) {
        if (world.GetWorldId() <= ownPlace.worldIndex) continue;
        for (LevelSetting& level : world.GetLevels()) level.Reset();
        world.GetCollection().Reset();
    }
    SetMaxWorld(ownPlace.worldIndex);
    SetMaxLevel(ownPlace.levelIndex);
    maxEngagedWorld.SetValue(furthestStarted.worldIndex);
    maxEngagedIndex.SetValue(furthestStarted.levelIndex);
    SetOwnPlace({});
}

// Resets saved levels that can't exist. GetOwnPlace() is the level to which the player returns from a substitute city, and
// GetMaxEngaged() is the furthest one that they have ever started.
void UserProgress::ResetImpossiblePlaces() {
    if (!IsPossible(GetOwnPlace())) SetOwnPlace({});
    if (!IsPossible(GetMaxEngaged())) {   // without a position, GetMaxEngaged() uses `maxEngagedLevel`
        maxEngagedWorld.Reset();
        maxEngagedIndex.Reset();
    }
}

// Returns true if the player is in a substitute city, and the level that they had reached in their own city exists again.
bool UserProgress::CanReturnToOwnCity() const {
    const City* ownCity = IsInSubstituteCity() ? GetConfiguration().GetCity(GetOwnPlace().worldIndex) : nullptr;
    return ownCity && GetOwnPlace().levelIndex < ownCity->levelCount;
}

// Returns the level at which the player continues if their city has fewer levels now, because of an A/B test. For example, level 25
// of a city that now has 20 levels becomes level 5 of the next city. Remembers the original level, so that they can return. Returns
// `place` itself if it still exists.
WorldLevelIndex UserProgress::LeaveShortenedCity(WorldLevelIndex place) {
    const City* city = GetConfiguration().GetCity(place.worldIndex);
    const bool isBeyondCity = city && city->levelCount > 0 && place.levelIndex >= city->levelCount &&
                              GetConfiguration().GetNextCity(place.worldIndex);
    if (!isBeyondCity) return place;
    if (!IsInSubstituteCity()) SetOwnPlace(place);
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
    // The Lantern Festival has a negative number, but isn't before the first level.
    const bool isBeforeStarted = std::max(furthest, WorldLevelIndex()) < GetMaxEngaged();
    if (!IsPossible(furthest) || isBeforeStarted) furthest = GetMaxEngaged();
    furthest = LeaveShortenedCity(furthest);

    if (furthest == GetMax()) return;
    SetMaxWorld(furthest.worldIndex);
    SetMaxLevel(furthest.levelIndex);
    data.maxProgressRepaired = true;
}

// Opens the gates that the player must have passed, and gives them the souvenirs that these gates need. If the player has no
// souvenirs for the next gate, although they have won levels before it, gives them the souvenirs of these levels.
void UserProgress::RepairGates(const City& city, ProgressRepairData& data) {
    CollectionSetting& collection = GetWorld(city.cityId).GetCollection();
    int previousGateLevel = 0;
    for (int gate = 0; gate < city.GetGateCount(); ++gate) {
        const int gateLevel = city.GetLevelIndexForGate(gate);   // the last level before the gate
        const bool hasPassedGate = WorldLevelIndex{city.cityId, gateLevel} < GetMax();
        if (hasPassedGate) {
            if (!collection.GetGateClaimed(gate)) {
                collection.SetGateClaimed(gate, /*gateOnly=*/true);
                ++data.gatesRepaired;
            }
            for (const int souvenir : city.CalculateCollectableIndicesForGate(gate)) {
                if (collection.GetCollectables()[souvenir].GetClaimed()) continue;
                collection.ClaimCollectable(souvenir, city);
                ++data.collectablesRepaired;
            }
        } else if (!collection.GetGateClaimed(gate) && collection.GetGateCollectables(city, gate) == 0) {
            // This is the city of GetMaxLevel(), because the player has passed all gates of earlier cities.
            for (int level = previousGateLevel; level < std::min(GetMaxLevel(), gateLevel); ++level) {
                for (const int souvenir :
                     collection.ChooseSouvenirs(city, city.cityId, level, gate, {.newLevelUnlocked = true})) {
                    collection.IncreaseCollectableAmount(souvenir, 1, city);
                }
            }
        }
        previousGateLevel = gateLevel;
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
