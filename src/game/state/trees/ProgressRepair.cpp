#include <algorithm>

#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/extensions/JsonExtension.h"
#include "game/state/events/LateGifts.h"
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

// Corrects contradictions in the player's progress. For example, a gate is closed although the player has reached the levels behind
// it. Such faults can come from an older version of the game, or from another phone. Called when the progress was loaded, and when
// the backend has changed the cities of the game. Returns what was corrected, for analytics.
ProgressRepairData UserProgress::Repair() {
    ProgressRepairData data;
    data.progressBefore = TakeSnapshot();

    RepairPlace(data);   // comes first, because everything else has to fit the player's furthest level

    std::vector<int> worldsRepaired;
    for (const City* city : GetConfiguration().GetCities(/*releasedContentOnly=*/true)) {
        if (city->cityId > GetMaxWorld()) continue;
        const int countBefore = data.CountRepairs();
        RepairGates(*city, data);
        RepairLevels(*city, data);
        if (data.CountRepairs() > countBefore) worldsRepaired.push_back(city->cityId);
    }

    data.progressAfter = TakeSnapshot();
    data.worldsRepaired = Extension::JsonExtension::ToJson(worldsRepaired);
    return data;
}

// Corrects the player's furthest level. It can be wrong because of a fault, or because the cities of the game have changed.
void UserProgress::RepairPlace(ProgressRepairData& data) {
    // The furthest level that the player has ever started is saved in two forms: as a city and an index, and as a number that counts
    // all levels of the game. Without the first form, GetFurthestStarted() uses the second one.
    if (!IsPossible(GetFurthestStarted())) {
        maxEngagedWorld.Reset();
        maxEngagedIndex.Reset();
    }
    WorldLevelIndex furthest = GetMax();
    const WorldLevelIndex furthestStarted = GetFurthestStarted();
    const WorldLevelIndex firstLevel;
    // The player can't have started a level that they haven't reached. Only looks at later levels, because the first one is always
    // reached.
    const bool isTooEarly = furthestStarted > firstLevel && furthest < furthestStarted;
    if (!IsPossible(furthest) || isTooEarly) furthest = furthestStarted;
    furthest = FindLevelOrReplacement(furthest);

    if (furthest == GetMax()) return;
    SetMaxWorld(furthest.worldIndex);
    SetMaxLevel(furthest.levelIndex);
    data.maxProgressRepaired = true;
}

// A city can be removed from the game, or have fewer levels in an A/B test. If the game doesn't have this level any more, returns the
// level of a later city that has its number now. The levels of all cities are numbered together, so the player's number stays the
// same. Returns `place` if there is no later city.
WorldLevelIndex UserProgress::FindLevelOrReplacement(WorldLevelIndex place) const {
    const bool isAtFestival = place.worldIndex == WorldLevelIndex::endOfContentWorld;
    const City* city = GetConfiguration().GetCityOrNext(place.worldIndex);
    if (isAtFestival || !city) return place;
    const bool isBehindLastLevel = place.levelIndex >= city->levelCount && !GetConfiguration().GetNextCity(city->cityId);
    return isBehindLastLevel ? place : GetConfiguration().GetWorldLevelIndex(city->startLevelIndex + place.levelIndex);
}

// In a city, players win levels to get souvenirs, and need these souvenirs to open gates. Corrects the gates and souvenirs if they
// don't fit the player's furthest level.
void UserProgress::RepairGates(const City& city, ProgressRepairData& data) {
    int previousGateLevel = 0;
    for (int gate = 0; gate < city.GetGateCount(); ++gate) {
        const int gateLevel = city.GetLevelIndexForGate(gate);   // the last level before the gate
        const bool isBehindPlayer = WorldLevelIndex{city.cityId, gateLevel} < GetMax();
        if (isBehindPlayer) {
            RepairPassedGate(city, gate, data);   // opens the gate, and adds all its souvenirs
        } else {
            // A fault can have deleted the souvenirs that the player has won for this gate so far. Then gives them new ones.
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

// Players win levels to get souvenirs, and need these souvenirs to open the next gate. A faulty saved game can have won levels, but
// no souvenirs for this gate. Then gives the player what they would have got for the won levels before it.
//
// These levels start with `beginLevel`, and end before `endLevel`.
void UserProgress::GrantMissedSouvenirs(const City& city, int gate, int beginLevel, int endLevel) {
    CollectionSetting& collection = GetWorld(city.cityId).GetCollection();
    const bool hasSouvenirs = collection.GetGateClaimed(gate) || collection.GetGateCollectables(city, gate) != 0;
    const bool isGiftClosed = lateGifts->HasClosedBox();   // the player still gets the souvenirs of their last win
    if (hasSouvenirs || isGiftClosed) return;   // nothing is missing
    const ProgressStruct firstWin{.newLevelUnlocked = true};   // repeated levels can give other souvenirs
    const int endOfWonLevels = std::min(endLevel, GetMaxLevel());
    for (int level = beginLevel; level < endOfWonLevels; ++level) {
        for (const int souvenir : collection.ChooseSouvenirs(city, city.cityId, level, gate, firstWin)) {
            collection.IncreaseCollectableAmount(souvenir, 1, city);
        }
    }
}

// Corrects the player's results in the levels of a city if they don't fit their furthest level. `data` counts the corrections.
void UserProgress::RepairLevels(const City& city, ProgressRepairData& data) {
    for (int index = 0; index < city.levelCount; ++index) {
        LevelSetting& level = GetWorld(city.cityId).GetLevels()[index];
        const WorldLevelIndex place{city.cityId, index};
        if (place < GetMax()) {
            RepairWonLevel(level, data);
        } else if (place > GetMax() && level.IsModified()) {
            level.Reset();   // the player can't have won this level yet
            ++data.levelAfterMaxProgressRepaired;
        }
    }
}

// The player must have won this level, because they have reached a later one. Adds typical values for missing parts of the result.
void UserProgress::RepairWonLevel(LevelSetting& level, ProgressRepairData& data) {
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
