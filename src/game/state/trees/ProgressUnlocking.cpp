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
    const bool isGateOpen = world.GetCollection().GetGateClaimed(gate);
    // Here, "reached" only means that the player's furthest level is the last one before the gate. They may not have won it yet.
    if (!isGateOpen) return {.closedGateReached = true, .closedGateReachedIndex = gate};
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

// Called when the player has won a level. If this was their furthest level, unlocks the next one. But if there is a closed gate
// after the level, the player has to open the gate first. Returns what has changed, so that the map can show it.
ProgressStruct UserProgress::UnlockNextLevelOrWorldByLevelWon(int worldIndex, int levelIndex) {
    const WorldLevelIndex wonLevel = {worldIndex, levelIndex};
    const bool isRepeatedLevel = wonLevel < GetMax();
    if (isRepeatedLevel) return {};
    const ProgressStruct progressAtGate = UnlockBehindGate();   // empty if there is no gate after this level
    const bool isAtGate = progressAtGate.HasLevelProgress() || progressAtGate.closedGateReached;
    if (isAtGate) return progressAtGate;

    SetMaxLevel(GetMaxLevel() + 1);
    return {.newLevelUnlocked = true};
}

// In each city, some levels have a gate after them, which the player has to open with souvenirs. Returns true if the player is
// waiting at such a gate: they have won the level before it, but haven't opened it yet.
bool UserProgress::IsClosedGateReached() {
    WorldSetting& world = GetWorld(GetMaxWorld());
    const City* city = world.GetCity();
    if (!city) return false;   // the player has finished the last city
    const bool isAtFestival = eocWorld.GetUnlocked();
    if (isAtFestival) return false;   // the Lantern Festival comes after all cities, and has no gates
    const int gate = FindGateAfter(*city, GetMaxLevel());
    if (gate == -1) return false;   // there is no gate after the player's furthest level
    const bool isClosed = !world.GetCollection().GetGateClaimed(gate);
    return isClosed && world.GetLevels()[GetMaxLevel()].GetWinCount() > 0;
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

// Called when the player has got to a later level without playing, for example by the debug menu. In each city, players have to
// open gates with souvenirs. Opens the gates that are behind the player now, and gives them the souvenirs that these gates need.
//
// `isPassed` is true if the player is already in a later city.
void UserProgress::UnlockGates(WorldSetting& world, const City& city, bool isPassed) {
    CollectionSetting& collection = world.GetCollection();
    const int wonLevels = GetMaxLevel() + 1;   // in the player's city, where the furthest level counts as won, too
    int gateLevel = 0;
    // Most cities have three gates, and the game saves for each of them whether it is open. If a city has fewer, the missing ones
    // count as open when the player has passed the levels where they would be.
    for (int gate = 0; gate < StandardCity::gates && gateLevel < city.levelCount; ++gate) {
        gateLevel = GetGateLevelOrUsual(city, gate);   // the number of the level before the gate
        const bool isGateBehindPlayer = isPassed || wonLevels >= gateLevel;
        if (!isGateBehindPlayer) continue;

        if (gate == 0) collection.SetFirstGateClaimed(true);
        if (gate == 1) collection.SetSecondGateClaimed(true);
        const bool leadsToNextCity = gate == 2 || gateLevel >= city.levelCount;
        if (isPassed && leadsToNextCity) collection.SetNextWorldClaimed(true);
        if (gate >= city.GetGateCount()) continue;   // a gate that doesn't exist needs no souvenirs
        for (const int souvenir : city.CalculateCollectableIndicesForGate(gate)) collection.ClaimCollectable(souvenir, city);
    }
}

}  // namespace Corvex
