#include "game/state/trees/WorldSetting.h"

#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/ports/ITournaments.h"
#include "game/state/trees/UserProgress.h"
#include "game/words/StandardCity.h"

namespace Corvex {

using Engine::Clock;

WorldSetting::WorldSetting(UserProgress& userProgress) : userProgress(userProgress) {
    AddSyncedSetting(levels, "levels");
    AddSyncedSettings(landmarks, collection);
}

const WorldSetting::City* WorldSetting::GetCity() const {
    return userProgress.GetConfiguration().GetCity(GetWorldId());
}
const WorldSetting::City* WorldSetting::GetPreviousCity() const {
    return userProgress.GetConfiguration().GetPreviousCity(GetWorldId());
}

// Returns true if the player can play in this city. They can play in all cities up to their furthest one, and in the next one if
// they have finished that.
bool WorldSetting::GetUnlocked() {
    const City* city = GetCity();
    const bool isUnreleased = city && Clock::GetUnixMilliseconds() < city->releaseTimestamp;
    if (isUnreleased) return false;
    const bool isReached = GetWorldId() <= userProgress.GetMaxWorld();
    return isReached || IsPreviousCityFinished();
}

// Returns true if the player has won the last level of the city before this one, and opened its last gate.
bool WorldSetting::IsPreviousCityFinished() const {
    const City* previousCity = GetPreviousCity();
    if (!previousCity) return true;
    WorldSetting& previous = userProgress.GetWorld(previousCity->cityId);
    return previous.collection.GetNextWorldClaimed() && previous.levels.GetCount() > 0 &&
           previous.levels[previousCity->levelCount - 1].GetMaxScore() > 0;
}

// Returns the city before this one, or null. For the Lantern Festival, this is the last city.
WorldSetting* WorldSetting::GetPreviousWorld() {
    auto& worlds = userProgress.GetWorlds();
    if (GetWorldId() == WorldLevelIndex::endOfContentWorld) {
        return worlds.GetCount() > 0 ? &worlds[worlds.GetCount() - 1] : nullptr;
    }
    const auto previous = std::ranges::find(worlds, GetIndex() - 1, &WorldSetting::GetIndex);
    return previous != worlds.end() ? &*previous : nullptr;
}

// Returns the last level before the first locked one.
LevelSetting& WorldSetting::GetCurrentLevel() {
    const City* city = GetCity();
    int currentIndex = 0;
    while (city && currentIndex + 1 < city->levelCount && levels[currentIndex + 1].GetUnlocked()) ++currentIndex;
    return levels[currentIndex];
}

int WorldSetting::GetCityGateCount() const {
    const City* city = GetCity();
    return city ? city->GetGateCount() : 0;
}

bool WorldSetting::HasClaimedAllGates() const {
    for (int gate = 0; gate < GetCityGateCount(); ++gate) {
        if (!collection.GetGateClaimed(gate)) return false;
    }
    return true;
}

// Returns the closed gate at which the player is waiting, or -1.
int WorldSetting::GetReachedGate() {
    const bool hasPassedCity = GetWorldId() < userProgress.GetMaxWorld();
    if (hasPassedCity) return -1;
    const int maxLevel = userProgress.GetMaxLevel();
    const bool isLevelWon = levels[maxLevel].GetMaxScore() > 0;   // false in cities that the player hasn't reached
    if (!isLevelWon) return -1;
    for (int gate = 0; gate < GetCityGateCount(); ++gate) {
        if (GetCity()->GetLevelIndexForGate(gate) == maxLevel && !collection.GetGateClaimed(gate)) return gate;
    }
    return -1;
}

// The levels of a city are divided into groups of 20. Returns true if the player can still find souvenirs in their current group.
// `maxLevel` is the index of their furthest level.
bool WorldSetting::SouvenirsAvailable(int maxLevel, const City& city) {
    const int firstOfGroup = maxLevel - maxLevel % StandardCity::levelsPerGate;
    for (int level = firstOfGroup; level <= maxLevel && level < city.levelCount; ++level) {
        for (const int index : city.GetAcquirableCollectablesForLevel(level)) {
            if (!collection.GetCollectables()[index].GetClaimed()) return true;
        }
    }
    return false;
}

int WorldSetting::GetWorldStarCount() {
    int count = 0;
    for (auto& level : levels) count += level.GetStarCount();
    return count;
}

// Players get points for tournaments by winning levels. Returns the points from the levels of this city. `eventId` identifies the
// tournament, because levels can also have results of an earlier one.
int WorldSetting::GetWorldTournamentScore(TournamentTypes type, int eventId) {
    const auto& firstWins = DataFramework::Get<GameConfigBehaviour>()->GetUI().firstWinsTournaments;
    int points = 0;
    for (auto& level : levels) {
        if (!level.HasTournamentScore(type)) continue;
        const TournametScoreSetting& result = level.GetTournamentScore(type);
        if (result.GetId() != eventId || result.GetScore() < 1) continue;
        if (type == TournamentTypes::UserBlueStar) points += result.GetScore();   // each star is a point
        if (type == TournamentTypes::UserFirstWins) {
            // The first win in a level gives more points if the player needed fewer attempts. The result is this number.
            const int attempts = result.GetScore();
            points += firstWins.GetPoints(attempts);
        }
    }
    return points;
}

// Players get points for tournaments by winning levels. Called when a new tournament starts. Deletes the results of earlier ones.
void WorldSetting::ResetScores(TournamentTypes type) {
    const int newId = DataFramework::Get<ITournaments>()->GetTournament(type).GetConfiguredId();
    for (auto& level : levels) {
        const bool isOfNewTournament = level.HasTournamentScore(type) && level.GetTournamentScore(type).GetId() == newId;
        if (isOfNewTournament) continue;   // the player has already won the level on another phone
        level.GetTournamentScore(type).SetScore(0);
        level.GetTournamentScore(type).SetId(newId);
    }
}

}  // namespace Corvex
