#include "game/play/controller/WonLevel.h"

#include <algorithm>

#include "game/board/content/LevelData.h"
#include "game/board/model/GameModel.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/events/BattlePassManager.h"
#include "game/events/Challenges.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/play/GameController.h"
#include "game/state/events/TileSetEventSetting.h"
#include "game/state/liveops/MicroEventsSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"
#include "game/tournaments/LeaderboardBehaviour.h"
#include "game/tournaments/RunningScore.h"
#include "game/words/ChallengeType.h"

namespace Corvex::Zuzivaz {

using Assertions::Assert;

namespace {

TournamentHandler& GetTournament(TournamentTypes type) {
    return DataFramework::Get<LeaderboardBehaviour>()->GetTournament(type);
}

}  // namespace

// Stores the results from before the win, so that Record() can tell what has changed.
WonLevel::WonLevel(const GameController& controller)
    : controller(controller),
      userData(GetPlayer()),
      world(userData.GetProgress().GetWorld(controller.GetCurrentLevel()->worldLevelIndex.worldIndex)),
      record(world.GetLevels()[controller.GetCurrentLevel()->worldLevelIndex.levelIndex]),
      score(controller.GetModel()->GetGameScore()),
      stars(controller.GetCurrentLevel()->GetStarsForScore(score)),
      before(Read()) {}

// Reads the player's results in this level. Those that only count on the map stay 0 for other levels.
WonLevel::Records WonLevel::Read() const {
    Records records{
        .blueStars = GetRunningScore(record, TournamentTypes::UserBlueStar),
        .winCount = record.GetWinCount(),
        .loses = record.GetLoses(),
    };
    if (!controller.CountsForMap()) return records;
    records.stars = record.GetStarCount();
    records.worldStars = world.GetWorldStarCount();
    records.maxScore = record.GetMaxScore();
    return records;
}

// Saves the win, and everything that the player gets for it. Returns what has changed, for the popup that celebrates the win.
WinPuData WonLevel::Record() {
    CountBoosters();
    CountForMicroEvents();
    const LevelData& level = *controller.GetCurrentLevel();
    record.Won(score, stars, level.absoluteLevelNumber, controller.IsTileSetMode());

    progress.starCountOld = before.stars;
    progress.starCountNew = controller.CountsForMap() ? stars : 0;
    progress.blueStarCountOld = before.blueStars;
    if (GetRunningScore(record, TournamentTypes::UserBlueStar) > before.blueStars) {
        progress.blueStarTournament = &GetTournament(TournamentTypes::UserBlueStar);
    }
    if (controller.IsTileSetMode()) {
        RecordTileSetLevel();
    } else {
        UnlockNext();
        ReportScore();
    }
    CountStars();

    const Records now = Read();
    WinPuData data;
    data.levelStarter = controller.GetLevelStarter();
    data.progress = progress;
    data.level = controller.GetCurrentLevel();
    data.levelContext = controller.GetLevelContext();
    data.wasFirstWinOfLevel = !before.HasWonOnMap();
    data.winCount = now.winCount;
    data.playedTileSetId = controller.GetTileSetId();
    data.levelResult = {
        .tileSetEventMode = controller.IsTileSetMode(),
        .score = score,
        .starScores = level.GetStarScores(),
        .starCount = stars,
        .isNewStar = before.worldStars < now.worldStars,
    };
    if (!controller.IsTileSetMode()) {
        data.levelResult.oldBlueStarCount = before.blueStars;
        data.levelResult.newBlueStarCount = now.blueStars;
    }
    return data;
}

void WonLevel::CountBoosters() {
    for (const BoostTypes boost : controller.GetModel()->GetBoosters())
        userData.GetProgress().AddLevelsWonWithBoost(boost, 1);
}

// Micro events are small tasks, for example to earn stars or to collect the fireflies ("watermarks") on tiles.
void WonLevel::CountForMicroEvents() {
    if (stars > before.stars) MicroEventSetting::ProgressFor(MicroEvent::Goal::EarnStars, stars - before.stars);
    const int watermarks = controller.GetModel()->GetCollectedWatermarks();
    if (watermarks >= 1) MicroEventSetting::ProgressFor(MicroEvent::Goal::CollectWatermarks, watermarks);
}

// Records a won level of the tile set event. The event consists of three levels in a row.
void WonLevel::RecordTileSetLevel() {
    progress.playedTileSetEventLevel = true;
    userData.GetSettings().ResetTilesetLevel();
    TileSetEventSetting& event = userData.GetProgress().GetTileSetEvent();
    const int levelNumber = event.GetLevelsPlayedInSession();   // 1 for the first level of the event
    const bool isPossible = levelNumber >= 1 && levelNumber <= TileSetEventSetting::slots;
    Assert::IsTrue(isPossible, "Wrong amount of levels played in session: " + std::to_string(levelNumber));
    if (isPossible) event.SetTileSetWon(levelNumber - 1, true);
    userData.SyncWithServer();
}

// Unlocks the next level or city, unless a closed gate is in the way. Until the player opens the gate, each win of the level before
// it reports the gate again. Only the first of these wins has brought them there.
void WonLevel::UnlockNext() {
    if (!controller.CountsForMap()) return;
    const WorldLevelIndex index = controller.GetCurrentLevel()->worldLevelIndex;
    progress.ApplyLevelProgress(
        userData.GetProgress().UnlockNextLevelOrWorldByLevelWon(index.worldIndex, index.levelIndex));
    const bool isFirstWin = !before.HasWonOnMap();
    if (progress.closedGateReached && isFirstWin) progress.closedGateReachedJustNow = true;
}

// Reports a new best score to the server, and counts it for tournaments. After the last city, sends the player's complete
// state instead.
void WonLevel::ReportScore() {
    const int newBlueStars = GetRunningScore(record, TournamentTypes::UserBlueStar) - before.blueStars;
    controller.IncreaseProgress(ChallengeType::BlueStars, std::max(newBlueStars, 0));
    if (dynamic_cast<const EOCLevelContext*>(controller.GetLevelContext().get())) {
        progress.isEOCLevel = true;
        userData.SyncWithServer();
        return;
    }
    if (newBlueStars > 0) Participate(TournamentTypes::UserBlueStar);
    if (newBlueStars <= 0 && score <= before.maxScore) return;

    if (!before.HasWonOnMap()) RecordFirstWin();
    const WorldLevelIndex index = controller.GetCurrentLevel()->worldLevelIndex;
    userData.GetCloudSync().SyncLevelScoreWithServer(index.worldIndex, index.levelIndex);
}

// In the first-wins tournament, players earn points for levels that they have never won before. The fewer tries they need, the more
// points they get.
void WonLevel::RecordFirstWin() {
    Participate(TournamentTypes::UserFirstWins);
    const int tries = record.GetTournamentScore(TournamentTypes::UserFirstWins).GetScore();   // LevelSetting::Won() has stored them
    if (tries < 1) return;
    const int points = DataFramework::Get<GameConfigBehaviour>()->GetUI().firstWinsTournaments.GetPoints(tries);
    if (points < 1) return;
    progress.firstWinsRetryCount = tries - 1;
    progress.firstWinsScore = points;
}

// Registers the player for the tournament, if it has already begun.
void WonLevel::Participate(TournamentTypes type) {
    const TournamentHandler& tournament = GetTournament(type);
    tournament.UpdateCachedScore();
    TournamentSetting& setting = userData.GetSettings().GetTournamentSetting(type);
    // Don't use `<` here, because a new series of tournaments may start with a lower ID.
    const bool isNew = setting.GetLastParticipatedId() != tournament.GetConfiguredId();
    if (isNew && tournament.CanParticipate()) setting.SetLastParticipatedId(tournament.GetConfiguredId());
}

// Counts the stars of a won level for daily challenges and events. In cities, stars that the player already had don't count.
void WonLevel::CountStars() {
    const bool isInCity = controller.GetCurrentLevel()->levelContext == typeid(LevelContext);
    const int earned = isInCity ? std::max(stars - before.stars, 0) : stars;
    if (earned > 0) controller.IncreaseProgress(ChallengeType::Stars, earned);
    if (controller.IsTileSetMode()) return;
    if (earned > 0) DataFramework::Get<Challenges>()->IncreaseSpinWheelStars(earned);
    CollectBattlePassPoints();
}

// Only the first win of a level earns points for the city pass. For other wins, AddCollectedPoints(0) resets the number of points
// that the map shows as new.
void WonLevel::CollectBattlePassPoints() {
    const auto battlePass = DataFramework::Get<BattlePassManager>();
    if (!battlePass->HasBattlePass()) return;
    const bool isFirstWin = before.winCount == 0;
    const bool isMarkedHard = controller.GetCurrentLevel()->IsMarkedHard();
    battlePass->AddCollectedPoints(isFirstWin ? battlePass->CalculatePoints(before.loses, isMarkedHard) : 0);
}

}  // namespace Corvex::Zuzivaz
