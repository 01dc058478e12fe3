#include "game/state/trees/LevelSetting.h"

#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/foundation/logging/Logger.h"
#include "game/state/ports/ITournaments.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex {

using Assertions::Assert;

LevelSetting::LevelSetting(WorldSetting& world) : world(world) {
    AddSyncedSetting(maxScore, "maxScore");
    AddSettings(starred, retries, loses);
    AddSyncedSettings(winCount, starCount, tournamentScores);
}

// A level is unlocked if the player has reached it. A level after a gate is also unlocked if the gate is open and the level before
// it was won. The first level of a city is also unlocked if the city replaces the player's missing city, or by the rule of
// IsUnlockedByOpenGates().
bool LevelSetting::GetUnlocked() {
    UserProgress& progress = world.GetUserProgress();
    const auto* city = world.GetCity();
    const bool isReached = progress.GetMax() >= WorldLevelIndex{world.GetWorldId(), GetIndex()};
    if (isReached) return true;   // even if there is now a closed gate before this level
    const bool isFirst = GetIndex() == 0;
    if (isFirst && city && city == progress.GetMaxCity()) return true;   // the player's city, or the next one if it is missing
    for (int gate = 0; city && gate < city->GetGateCount(); ++gate) {
        // Level numbers start at 1, and indices at 0. So the number of the level before a gate is the index of the level after it.
        if (GetIndex() != city->GetLevelNumberForGate(gate)) continue;
        return world.GetCollection().GetGateClaimed(gate) && world.GetLevels()[GetIndex() - 1].GetMaxScore() > 0;
    }
    const bool isInNextCity = world.GetWorldId() == progress.GetMaxWorld() + 1;
    return isFirst && isInNextCity && IsUnlockedByOpenGates();
}

// Called for the first level of the city after the player's furthest one. Usually, the player moves to that city when they open the
// last gate before it. If that hasn't happened, logs it. The level is unlocked nevertheless if all gates of the previous city are
// open, unless the configuration disables this rule.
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
    Assert::IsTrue(score > 0, "Score < 0 is invalid.");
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

    const ITournament& firstWins = DataFramework::Get<ITournaments>()->GetTournament(TournamentTypes::UserFirstWins);
    if (isFirstWin && firstWins.CanParticipate()) {
        const int attempts = GetLoses() + 1;
        GetTournamentScore(TournamentTypes::UserFirstWins).SetId(firstWins.GetConfiguredId());
        GetTournamentScore(TournamentTypes::UserFirstWins).SetScore(attempts);
    }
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
