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

// Returns true if the player can play this level. Usually, these are all levels up to the furthest one that they have reached.
bool LevelSetting::GetUnlocked() {
    const bool isReached = world.GetUserProgress().GetMax() >= WorldLevelIndex{world.GetWorldId(), GetIndex()};
    if (isReached) return true;
    // The player may have just opened the way to this level, so that it isn't their furthest one yet.
    const bool isFirstOfCity = GetIndex() == 0;
    if (!isFirstOfCity) return CanPassGateBefore();
    const bool isNextCity = world.GetWorldId() == world.GetUserProgress().GetMaxWorld() + 1;
    return isNextCity && IsUnlockedByOpenGates();
}

// Players have to open gates to continue in a city. Returns true if there is a gate before this level, and the player can pass it.
bool LevelSetting::CanPassGateBefore() {
    const auto* city = world.GetCity();
    const int gate = city ? FindGateBefore(*city, GetIndex()) : -1;
    if (gate == -1) return false;
    const bool isGateOpen = world.GetCollection().GetGateClaimed(gate);
    // Players who have all its souvenirs can open a gate before they reach it. Then they still have to win the level before it.
    const bool hasWonLevelBefore = world.GetLevels()[GetIndex() - 1].GetMaxScore() > 0;
    return isGateOpen && hasWonLevelBefore;
}

// Players reach the next city when they have opened all gates of their own city, and the game saves that at once. This function is
// only called if it wasn't saved, which should never happen. So it always logs an error. Then it returns true if all gates are
// open, so that the player can play the first level of the next city. The configuration can turn this off.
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

// Called when the player has won this level. Saves the result, and counts it for the tournaments. `absLevelNumber` is the level's
// number among the levels of all cities.
void LevelSetting::Won(int score, int stars, int absLevelNumber, bool isTileSetMode) {
    Assert::IsTrue(score > 0, "Score < 0 is invalid.");   // 0 is invalid, too
    if (isTileSetMode) return;   // the level belongs to a tile set event, whose levels have no saved results

    const bool isFirstWin = GetWinCount() == 0;
    SetMaxScore(std::max(GetMaxScore(), score));
    SetRetries(0);
    SetStarCount(std::max(GetStarCount(), stars));
    SetWinCount(GetWinCount() + 1);

    const auto& ui = DataFramework::Get<GameConfigBehaviour>()->GetUI();
    const bool hasBlueStars = absLevelNumber > ui.blueStarTournaments.minLevel;
    if (hasBlueStars) CountStars(TournamentTypes::UserBlueStar, stars);
    // The Lantern Festival has levels of its own, and is a tournament, too.
    const bool isFestivalLevel = world.GetWorldId() == WorldLevelIndex::endOfContentWorld;
    if (isFestivalLevel) {
        const bool hasNeverLost = GetLoses() == 0;
        CountStars(TournamentTypes::UserEOC, hasNeverLost ? stars * 2 : stars);
    }
    if (isFirstWin) SaveAttempts();
}

// Called when the player has won this level for the first time. One of the tournaments gives points for that, and more points if
// the player needed fewer attempts. Saves the number of attempts, from which the points are calculated when they are shown.
void LevelSetting::SaveAttempts() {
    const ITournament& tournament = DataFramework::Get<ITournaments>()->GetTournament(TournamentTypes::UserFirstWins);
    if (!tournament.CanParticipate()) return;   // the tournament isn't running, or the player isn't far enough in the game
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
    const bool isKnown = tournamentId >= 0;   // it is -1 if the game knows nothing about the tournament
    if (isKnown) score.SetScore(std::max(score.GetScore(), stars));
}

}  // namespace Corvex
