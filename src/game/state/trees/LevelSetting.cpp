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

bool LevelSetting::GetUnlocked() {
    UserProgress& progress = world.GetUserProgress();
    const auto* city = world.GetCity();
    const bool isReached = progress.GetMax() >= WorldLevelIndex{world.GetWorldId(), GetIndex()};
    if (isReached) return true;   // even if there is now a closed gate before this level
    // The first level is also unlocked if this city replaces the player's missing city.
    if (GetIndex() == 0 && city && city == progress.GetMaxCity()) return true;
    for (int gate = 0; city && gate < city->GetGateCount(); ++gate) {
        // Level numbers start at 1, and indices at 0. So the number of the level before a gate is the index of the level after it.
        if (GetIndex() != city->GetLevelNumberForGate(gate)) continue;
        return world.GetCollection().GetGateClaimed(gate) && world.GetLevels()[GetIndex() - 1].GetMaxScore() > 0;
    }

    const bool isFirstOfNextCity = GetIndex() == 0 && world.GetWorldId() == progress.GetMaxWorld() + 1;
    if (isFirstOfNextCity) {
        Logger::Log(
            Logger::LogCode::NewCityFirstLevelLockedError,
            fmt::format("New city first level is locked! {} level {}", city ? city->cityName : "", GetIndex() + 1));
        const auto isRuleOff =
            DataFramework::Get<GameConfigBehaviour>()->GetConfigValue(&ConfigurationDelta::disableUnlockFirstLevel);
        if (!isRuleOff.value_or(false)) {
            WorldSetting* previous = world.GetPreviousWorld();
            ASSERT_PRESENT(previous);
            return previous && previous->HasClaimedAllGates();
        }
    }
    return false;
}

int LevelSetting::GetStarCount() {
    if (starred.GetValue()) SetStarCount(3);
    return starCount.GetValue();
}

void LevelSetting::SetStarCount(int count) {
    starred.SetValue(false);
    starCount.SetValue(count);
}

void LevelSetting::Won(int score, int stars, int absLevelNumber, bool isTileSetMode) {
    Assert::IsTrue(score > 0, "Score < 0 is invalid.");
    if (isTileSetMode) return;

    const bool isFirstWin = GetWinCount() == 0;
    SetMaxScore(std::max(GetMaxScore(), score));
    SetRetries(0);
    SetStarCount(std::max(GetStarCount(), stars));
    SetWinCount(GetWinCount() + 1);

    const auto& ui = DataFramework::Get<GameConfigBehaviour>()->GetUI();
    CountStars(TournamentTypes::UserBlueStar, absLevelNumber > ui.blueStarTournaments.minLevel, stars);
    CountStars(TournamentTypes::UserEOC, world.GetWorldId() == WorldLevelIndex::endOfContentWorld,
               GetLoses() == 0 ? stars * 2 : stars);

    const ITournament& firstWins = DataFramework::Get<ITournaments>()->GetTournament(TournamentTypes::UserFirstWins);
    if (isFirstWin && firstWins.CanParticipate()) {
        GetTournametScore(TournamentTypes::UserFirstWins).SetId(firstWins.GetTournamentId());
        GetTournametScore(TournamentTypes::UserFirstWins).SetScore(GetLoses() + 1);
    }
}

// Scores are kept after a tournament has ended, until the next one starts.
void LevelSetting::CountStars(TournamentTypes type, bool doesCount, int stars) {
    const ITournament& tournament = DataFramework::Get<ITournaments>()->GetTournament(type);
    if (!doesCount || !tournament.CanParticipate()) return;

    TournametScoreSetting& counted = GetTournametScore(type);
    const int id = tournament.GetTournamentId();
    if (id != counted.GetId()) {
        counted.SetScore(0);
        counted.SetId(id);
    }
    if (id >= 0) counted.SetScore(std::max(counted.GetScore(), stars));
}

}  // namespace Corvex
