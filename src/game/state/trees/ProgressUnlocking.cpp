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

// Returns the number of the last level before a gate. Usually, cities have three gates, one after every 20 levels. If the city has
// fewer, returns where this gate would be.
int GetGateLevelOrUsual(const City& city, int gate) {
    return gate < city.GetGateCount() ? city.GetLevelNumberForGate(gate) : (gate + 1) * StandardCity::levelsPerGate;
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

// Called when the player has won a level. If this was their furthest level, unlocks the next one. If there is a closed gate after
// the level, unlocks nothing. Returns what has changed.
ProgressStruct UserProgress::UnlockNextLevelOrWorldByLevelWon(int worldIndex, int levelIndex) {
    const WorldLevelIndex wonLevel = {worldIndex, levelIndex};
    // If the player's own city is missing from the configuration, they play in a later city. After a win there, they stay in the
    // later city.
    if (IsInSubstituteCity()) UpdateReturnPlace(wonLevel);
    const bool wasFurthestLevel = GetMax() <= wonLevel;
    if (!wasFurthestLevel) return {};
    if (worldIndex > GetMaxWorld()) {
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

// Called when the player has won a level while their own city is missing from the configuration. They play in a later city, and the
// level to which they return is saved. But after a win in the later city, they stay there.
void UserProgress::UpdateReturnPlace(WorldLevelIndex wonLevel) {
    if (wonLevel < GetReturnPlace()) return;
    // The player may have started the saved level before their city disappeared. If they have won it now, they return to the next
    // level.
    const bool isSavedLevel = wonLevel == GetReturnPlace();
    SetReturnPlace(isSavedLevel ? WorldLevelIndex{wonLevel.worldIndex, wonLevel.levelIndex + 1} : WorldLevelIndex());
}

// Lets the player continue at the first level of this city. If they leave their own city because it is missing, remembers where
// they were, so that they can return.
void UserProgress::ContinueInCity(int worldId) {
    const bool isCityMissing = !GetConfiguration().GetCity(GetMaxWorld());
    if (isCityMissing && !IsInSubstituteCity()) SetReturnPlace(GetMax());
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

// Marks all levels up to the player's furthest one as won, including the furthest one itself, and opens the gates between them.
void UserProgress::UnlockProgressUpToMaxLevel() {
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

// Opens the gates of a city that the player must have passed, and gives them the souvenirs that these gates need. The player's
// furthest level counts as won, so a gate directly after it is also opened. `isPassed` is true if the player is in a later city.
void UserProgress::UnlockGates(WorldSetting& world, const City& city, bool isPassed) {
    CollectionSetting& collection = world.GetCollection();
    const int wonLevels = GetMaxLevel() + 1;
    int firstSouvenir = 0, previousGateLevel = 0;
    // The saved data has three gates for each city. If the city has fewer, the others are treated like gates without souvenirs. The
    // loop ends early if a gate already is at the end of the city.
    for (int gate = 0; gate < StandardCity::gates && previousGateLevel < city.levelCount; ++gate) {
        const int gateLevel = GetGateLevelOrUsual(city, gate);
        const int souvenirCount = gate < city.GetGateCount() ? city.gates[gate].usedCollectablesAmount : 0;
        if (isPassed || wonLevels >= gateLevel) {
            if (gate == 0) collection.SetFirstGateClaimed(true);
            if (gate == 1) collection.SetSecondGateClaimed(true);
            const bool leadsToNextCity = gate == 2 || gateLevel >= city.levelCount;
            if (isPassed && leadsToNextCity) collection.SetNextWorldClaimed(true);
            for (int i = 0; i < souvenirCount; ++i) collection.ClaimCollectable(firstSouvenir + i, city);
        }
        firstSouvenir += souvenirCount;
        previousGateLevel = gateLevel;
    }
}

}  // namespace Corvex
