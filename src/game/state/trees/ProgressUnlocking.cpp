#include <algorithm>

#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/extensions/JsonExtension.h"
#include "game/state/trees/UserProgress.h"
#include "game/words/StandardCity.h"

namespace Corvex {

using City = ContentContainer::City;

namespace {

int FindGateAfter(const City& city, int levelIndex) {
    for (int gate = 0; gate < city.GetGateCount(); ++gate) {
        if (city.GetLevelIndexForGate(gate) == levelIndex) return gate;
    }
    return -1;
}

}  // namespace

ProgressStruct UserProgress::UnlockNextLevelOrWorld() {
    WorldSetting& world = GetWorld(GetMaxWorld());
    const City* city = world.GetCity();
    const int gate = city ? FindGateAfter(*city, GetMaxLevel()) : -1;
    if (gate == -1) return {};
    if (!world.GetCollection().GetGateClaimed(gate)) return {.closedGateReached = true, .closedGateReachedIndex = gate};
    if (world.GetLevels()[GetMaxLevel()].GetMaxScore() < 1) return {};

    if (gate + 1 == city->GetGateCount()) {
        SetMaxWorld(GetMaxWorld() + 1);
        SetMaxLevel(0);
        return {.newWorldUnlocked = true};
    }
    SetMaxLevel(GetMaxLevel() + 1);
    return {.newLevelUnlocked = true};
}

ProgressStruct UserProgress::UnlockNextLevelOrWorldByLevelWon(int worldIndex, int levelIndex) {
    const WorldLevelIndex won = {worldIndex, levelIndex};
    // After a win in a later city, the player doesn't return to their own city. But they may also have won a level in their own
    // city, because they started it before the city disappeared. In that case, they return to the next level of that city.
    if (IsInSubstituteCity() && won >= GetOwnPlace()) {
        SetOwnPlace(won == GetOwnPlace() ? WorldLevelIndex{worldIndex, levelIndex + 1} : WorldLevelIndex());
    }
    if (GetMax() > won) return {};
    if (worldIndex > GetMaxWorld()) {   // the player's own city is missing, or was missing when the level started
        SetMaxWorld(worldIndex);
        SetMaxLevel(levelIndex);
    }
    ProgressStruct progress = UnlockNextLevelOrWorld();
    if (!progress.HasLevelProgress() && !progress.closedGateReached) {
        SetMaxLevel(GetMaxLevel() + 1);
        progress.newLevelUnlocked = true;
    }
    return progress;
}

void UserProgress::ContinueInCity(int worldId) {
    const bool isWithdrawn = !GetConfiguration().GetCity(GetMaxWorld());
    if (isWithdrawn && !IsInSubstituteCity()) SetOwnPlace(GetMax());
    SetMaxWorld(worldId);
    SetMaxLevel(0);
}

bool UserProgress::IsClosedGateReached() {
    WorldSetting& world = GetWorld(GetMaxWorld());
    const City* city = world.GetCity();
    const int gate = city && !eocWorld.GetUnlocked() ? FindGateAfter(*city, GetMaxLevel()) : -1;
    return gate != -1 && !world.GetCollection().GetGateClaimed(gate) &&
           world.GetLevels()[GetMaxLevel()].GetWinCount() > 0;
}

bool UserProgress::IsFinalGateReached() {
    const City* city = GetWorld(GetMaxWorld()).GetCity();
    return city && IsClosedGateReached() && FindGateAfter(*city, GetMaxLevel()) == city->GetGateCount() - 1;
}

void UserProgress::UnlockAllProgressBelowMaxLevel() {
    for (const City* city : GetConfiguration().GetCities(true)) {
        if (city->cityId > GetMaxWorld()) continue;
        const bool isPassed = city->cityId < GetMaxWorld();
        WorldSetting& world = GetWorld(city->cityId);
        UnlockGates(world, *city, isPassed);

        const int count = isPassed ? city->levelCount : std::min(city->levelCount, GetMaxLevel() + 1);
        for (int index = 0; index < count; ++index) {
            LevelSetting& level = world.GetLevels()[index];
            level.SetMaxScore(std::max(level.GetMaxScore(), 1));
        }
    }
}

// If a city has fewer than three gates, the missing gates are assumed to be at their usual positions.
void UserProgress::UnlockGates(WorldSetting& world, const City& city, bool isPassed) {
    CollectionSetting& collection = world.GetCollection();
    int firstCollectable = 0, levelNumberBefore = 0;
    for (int gate = 0; gate < StandardCity::gates && levelNumberBefore < city.levelCount; ++gate) {
        const bool exists = gate < city.GetGateCount();
        const int levelNumber = exists ? city.GetLevelNumberForGate(gate) : (gate + 1) * StandardCity::levelsPerGate;
        const int collectableCount = exists ? city.gates[gate].usedCollectablesAmount : 0;
        if (isPassed || GetMaxLevel() >= levelNumber - 1) {
            if (gate == 0) collection.SetFirstGateClaimed(true);
            if (gate == 1) collection.SetSecondGateClaimed(true);
            if (isPassed && (gate == 2 || levelNumber >= city.levelCount)) collection.SetNextWorldClaimed(true);
            for (int i = 0; i < collectableCount; ++i) collection.ClaimCollectable(firstCollectable + i, city);
        }
        firstCollectable += collectableCount;
        levelNumberBefore = levelNumber;
    }
}

}  // namespace Corvex
