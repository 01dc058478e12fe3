#include <algorithm>

#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/extensions/JsonExtension.h"
#include "game/state/trees/UserProgress.h"
#include "game/words/StandardCity.h"

namespace Corvex {

using City = ContentContainer::City;

namespace {

// Returns the gate directly after this level, or -1.
int FindGateAfter(const City& city, int levelIndex) {
    for (int gate = 0; gate < city.GetGateCount(); ++gate) {
        if (city.GetLevelIndexForGate(gate) == levelIndex) return gate;
    }
    return -1;
}

}  // namespace

// If there is a gate after the player's furthest level, unlocks the level or the city behind it. This needs an open gate and a won
// level. Returns what has changed.
ProgressStruct UserProgress::UnlockBehindGate() {
    WorldSetting& world = GetWorld(GetMaxWorld());
    const City* city = world.GetCity();
    const int gate = city ? FindGateAfter(*city, GetMaxLevel()) : -1;
    if (gate == -1) return {};
    if (!world.GetCollection().GetGateClaimed(gate)) return {.closedGateReached = true, .closedGateReachedIndex = gate};
    const bool isLevelWon = world.GetLevels()[GetMaxLevel()].GetMaxScore() >= 1;
    if (!isLevelWon) return {};

    const bool isLastGate = gate + 1 == city->GetGateCount();
    if (isLastGate) {
        SetMaxWorld(GetMaxWorld() + 1);
        SetMaxLevel(0);
        return {.newWorldUnlocked = true};
    }
    SetMaxLevel(GetMaxLevel() + 1);
    return {.newLevelUnlocked = true};
}

// Unlocks what comes after a won level. Levels that the player has won before unlock nothing. If there is a gate after the level,
// UnlockBehindGate() unlocks the level or city behind it, unless the gate is closed. There is such a gate after the last level of
// each city. It leads to the next city.
ProgressStruct UserProgress::UnlockNextLevelOrWorldByLevelWon(int worldIndex, int levelIndex) {
    const WorldLevelIndex wonLevel = {worldIndex, levelIndex};
    // While the player's own city is missing from the configuration, they play in a later city. GetOwnPlace() is the level to which
    // they return. After a win in the later city, they no longer return. If they have won GetOwnPlace() itself, because they
    // started it before their city disappeared, they return to the level after it.
    if (IsInSubstituteCity() && wonLevel >= GetOwnPlace()) {
        const bool isInOwnCity = wonLevel == GetOwnPlace();
        SetOwnPlace(isInOwnCity ? WorldLevelIndex{worldIndex, levelIndex + 1} : WorldLevelIndex());
    }
    if (GetMax() > wonLevel) return {};
    if (worldIndex > GetMaxWorld()) {   // the player's own city is missing, or was missing when the level started
        SetMaxWorld(worldIndex);
        SetMaxLevel(levelIndex);
    }
    ProgressStruct progress = UnlockBehindGate();   // empty if there is no gate after the level
    const bool isAtGate = progress.HasLevelProgress() || progress.closedGateReached;
    if (!isAtGate) {
        SetMaxLevel(GetMaxLevel() + 1);
        progress.newLevelUnlocked = true;
    }
    return progress;
}

// Lets the player continue at the first level of this city. If they leave their own city because it is missing, remembers where
// they were, so that they can return.
void UserProgress::ContinueInCity(int worldId) {
    const bool isCityMissing = !GetConfiguration().GetCity(GetMaxWorld());
    if (isCityMissing && !IsInSubstituteCity()) SetOwnPlace(GetMax());
    SetMaxWorld(worldId);
    SetMaxLevel(0);
}

// Returns true if the player has won their furthest level, and has to open the gate after it to continue. Players who have finished
// all cities are at the Lantern Festival (`eocWorld`), which has no gates.
bool UserProgress::IsClosedGateReached() {
    WorldSetting& world = GetWorld(GetMaxWorld());
    const City* city = world.GetCity();
    if (!city || eocWorld.GetUnlocked()) return false;
    const int gate = FindGateAfter(*city, GetMaxLevel());
    return gate != -1 && !world.GetCollection().GetGateClaimed(gate) &&
           world.GetLevels()[GetMaxLevel()].GetWinCount() > 0;
}

bool UserProgress::IsFinalGateReached() {
    const City* city = GetWorld(GetMaxWorld()).GetCity();
    return city && IsClosedGateReached() && FindGateAfter(*city, GetMaxLevel()) == city->GetGateCount() - 1;
}

// Opens all gates before the player's furthest level, and marks the levels up to it as won.
void UserProgress::UnlockAllProgressBelowMaxLevel() {
    for (const City* city : GetConfiguration().GetCities(/*releasedContentOnly=*/true)) {
        if (city->cityId > GetMaxWorld()) continue;
        const bool isPassed = city->cityId < GetMaxWorld();
        WorldSetting& world = GetWorld(city->cityId);
        UnlockGates(world, *city, isPassed);

        const int wonCount = isPassed ? city->levelCount : std::min(city->levelCount, GetMaxLevel() + 1);
        for (int index = 0; index < wonCount; ++index) {
            LevelSetting& level = world.GetLevels()[index];
            level.SetMaxScore(std::max(level.GetMaxScore(), 1));
        }
    }
}

// Opens the gates that the player has reached, and gives them the souvenirs that these gates need. It is enough that they have
// reached the level before the gate. `isPassed` is true if the player is already in a later city. If a city has fewer than three
// gates, the missing gates are assumed to be at their usual positions.
void UserProgress::UnlockGates(WorldSetting& world, const City& city, bool isPassed) {
    CollectionSetting& collection = world.GetCollection();
    const int reachedLevelNumber = GetMaxLevel() + 1;   // level numbers start at 1
    int firstSouvenir = 0, lastGateLevelNumber = 0;
    for (int gate = 0; gate < StandardCity::gates && lastGateLevelNumber < city.levelCount; ++gate) {
        const bool exists = gate < city.GetGateCount();
        // The gate comes directly after the level with this number.
        const int levelNumber = exists ? city.GetLevelNumberForGate(gate) : (gate + 1) * StandardCity::levelsPerGate;
        const int souvenirCount = exists ? city.gates[gate].usedCollectablesAmount : 0;
        const bool isReached = isPassed || reachedLevelNumber >= levelNumber;
        if (isReached) {
            if (gate == 0) collection.SetFirstGateClaimed(true);
            if (gate == 1) collection.SetSecondGateClaimed(true);
            if (isPassed && (gate == 2 || levelNumber >= city.levelCount)) collection.SetNextWorldClaimed(true);
            for (int i = 0; i < souvenirCount; ++i) collection.ClaimCollectable(firstSouvenir + i, city);
        }
        firstSouvenir += souvenirCount;
        lastGateLevelNumber = levelNumber;
    }
}

}  // namespace Corvex
