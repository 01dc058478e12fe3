#include "game/state/trees/LevelSetting.h"

#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/foundation/logging/Logger.h"
#include "game/state/ports/ITournaments.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex {

using Assertions::Assert;

namespace {

// Returns the gate directly before this level, or -1.
int FindGateBefore(const ContentContainer::City& city, int levelIndex) {
    for (int gate = 0; gate < city.GetGateCount(); ++gate) {
        // Level numbers start at 1, and indices at 0. So the number of the level before a gate is the index of the level after it.
        if (city.GetLevelNumberForGate(gate) == levelIndex) return gate;
    }
    return -1;
}

}  // namespace

LevelSetting::LevelSetting(WorldSetting& world) : world(world) {
    AddSyncedSetting(maxScore, "maxScore");
    AddSettings(starred, retries, loses);
    AddSyncedSettings(winCount, starCount, tournamentScores);
}

// Returns true if the player can play this level. They have reached it before, or have just opened the gate or finished the city
// directly before it.
bool LevelSetting::GetUnlocked() {
    const bool isReached = world.GetUserProgress().GetMax() >= WorldLevelIndex{world.GetWorldId(), GetIndex()};
    if (isReached) return true;   // even if there is now a closed gate before this level
    const bool isFirstOfCity = GetIndex() == 0;
    return isFirstOfCity ? CanEnterCity() : IsBehindOpenGate();
}

// Returns true if there is an open gate directly before this level, and the player has won the level before the gate.
bool LevelSetting::IsBehindOpenGate() {
    const auto* city = world.GetCity();
    const int gate = city ? FindGateBefore(*city, GetIndex()) : -1;
    if (gate == -1) return false;
    const bool isGateOpen = world.GetCollection().GetGateClaimed(gate);
    return isGateOpen && world.GetLevels()[GetIndex() - 1].GetMaxScore() > 0;
}

// Called for the first level of a city that the player hasn't reached yet. Returns true if they can already play it.
bool LevelSetting::CanEnterCity() {
    const UserProgress& progress = world.GetUserProgress();
    // If the player's city was removed from the game, they continue in the next one. GetMaxCity() returns that city then.
    const auto* city = world.GetCity();
    if (city && city == progress.GetMaxCity()) return true;
    const bool isNextCity = world.GetWorldId() == progress.GetMaxWorld() + 1;
    return isNextCity && IsUnlockedByOpenGates();
}

// Called for the first level of the city after the player's own. Returns true if all gates of the player's city are open, unless
// the configuration turns this rule off. Usually, players are moved to the next city as soon as it is unlocked. So each call is
// logged as an error, whatever the result is.
bool LevelSetting::IsUnlockedByOpenGates() {
    const auto* city = world.GetCity();
    Logger::Log(Logger::LogCode::NewCityFirstLevelLockedError,
                fmt::format("New city first level is locked! {} level {}", city ? city->cityName : "", GetIndex() + 1));
    const auto isRuleOff =
        DataFramework::Get<GameConfigBehaviour>()->GetConfigValue(&ConfigurationDelta::disableUnlockFirstLevel);
    if (isRuleOff.value_or(false)) return false;
    WorldSetting* previousCity = world.GetPreviousWorld();
    ASSERT_PRESENT(previousCity);
    return previousCity && previousCity->HasClaimedAllGates();
}

int LevelSetting::GetStarCount() {
    if (starred.GetValue()) SetStarCount(3);
    return starCount.GetValue();
}

void LevelSetting::SetStarCount(int count) {
    starred.SetValue(false);
    starCount.SetValue(count);
}

// Saves the result of a won level, and counts it for the tournaments. Levels of tile set events have no results.
void LevelSetting::Won(int score, int stars, int absLevelNumber, bool isTileSetMode) {
    Assert::IsTrue(score > 0, "Score < 0 is invalid.");   // 0 is invalid, too
    if (isTileSetMode) return;

    const bool isFirstWin = GetWinCount() == 0;
    SetMaxScore(std::max(GetMaxScore(), score));
    SetRetries(0);
    SetStarCount(std::max(GetStarCount(), stars));
    SetWinCount(GetWinCount() + 1);

    const auto& ui = DataFramework::Get<GameConfigBehaviour>()->GetUI();
    // The tournament starts after `minLevel`.
    if (absLevelNumber > ui.blueStarTournaments.minLevel) CountStars(TournamentTypes::UserBlueStar, stars);
    if (world.GetWorldId() == WorldLevelIndex::endOfContentWorld) {
        const bool hasNeverLost = GetLoses() == 0;
        CountStars(TournamentTypes::UserEOC, hasNeverLost ? stars * 2 : stars);
    }

    if (isFirstWin) SaveAttempts();
}

// In one of the tournaments, players get points for their first win in each level. The fewer attempts they needed, the more points
// they get. Saves the number of attempts, from which the points are calculated later.
void LevelSetting::SaveAttempts() {
    const ITournament& tournament = DataFramework::Get<ITournaments>()->GetTournament(TournamentTypes::UserFirstWins);
    if (!tournament.CanParticipate()) return;
    const int attempts = GetLoses() + 1;
    GetTournamentScore(TournamentTypes::UserFirstWins).SetId(tournament.GetConfiguredId());
    GetTournamentScore(TournamentTypes::UserFirstWins).SetScore(attempts);
}

// Counts this level's stars for a tournament, if it is running. Only the best result counts. Scores are kept after a tournament has
// ended, until the next one starts.
void LevelSetting::CountStars(TournamentTypes type, int stars) {
    const ITournament& tournament = DataFramework::Get<ITournaments>()->GetTournament(type);
    if (!tournament.CanParticipate()) return;

    TournametScoreSetting& score = GetTournamentScore(type);
    const int tournamentId = tournament.GetConfiguredId();
    if (tournamentId != score.GetId()) {
        score.SetScore(0);
        score.SetId(tournamentId);
    }
    if (tournamentId >= 0) score.SetScore(std::max(score.GetScore(), stars));   // it is -1 without data
}

}  // namespace Corvex
