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
#include "game/play/popups/WonGifts.h"
#include "game/state/events/LateGifts.h"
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
      levelRecord(world.GetLevels()[controller.GetCurrentLevel()->worldLevelIndex.levelIndex]),
      score(controller.GetModel()->GetGameScore()),
      stars(controller.GetCurrentLevel()->GetStarsForScore(score)),
      resultsBefore(ReadResults()) {}

// Reads the player's results in this level. Those that only count on the map stay 0 for other levels.
WonLevel::Results WonLevel::ReadResults() const {
    Results results{
        .blueStars = GetScoreInCurrentTournament(levelRecord, TournamentTypes::UserBlueStar),
        .winCount = levelRecord.GetWinCount(),
        .loses = levelRecord.GetLoses(),
    };
    if (!controller.CountsForMap()) return results;
    results.stars = levelRecord.GetStarCount();
    results.worldStars = world.GetWorldStarCount();
    results.maxScore = levelRecord.GetMaxScore();
    return results;
}

// Called when the player has won a level. Saves the win, and everything that the player gets for it. The returned data are for the
// popup that celebrates the win.
WinPuData WonLevel::Record() {
    CountWinsWithBoosters();   // the more wins, the less a booster changes the difficulty of later levels, see SeedChoice
    CountForMicroEvents();     // small tasks, for example to earn stars
    // This changes the player's record in the level. The functions below compare it with `resultsBefore`, the old one.
    levelRecord.Won(score, stars, controller.GetCurrentLevel()->absoluteLevelNumber, controller.IsTileSetMode());
    PrepareStarsForMap();
    UnlockNext();   // only has an effect for levels on the map
    ChooseFreeGift();   // before the functions that send the player's state, so that the backend's copy contains the gift, too
    const bool isOnMap = !controller.IsTileSetMode();   // the levels of the tile set event aren't
    if (isOnMap) {
        ReportScore();
    } else {
        RecordTileSetLevel();
    }
    CountStarsForEvents();
    return DescribeWin();
}

// When the player returns to the map, their new stars fly to a counter. This stores how many. Blue stars are the points of a
// tournament, and each tournament begins without any. So a player who improves from 2 to 3 stars gains only one usual star, but can
// gain three blue stars.
void WonLevel::PrepareStarsForMap() {
    progress.starCountNew = controller.CountsForMap() ? stars : 0;   // levels of events give no stars on the map
    progress.starCountOld = resultsBefore.stars;
    progress.blueStarCountOld = resultsBefore.blueStars;
    const int blueStars = GetScoreInCurrentTournament(levelRecord, TournamentTypes::UserBlueStar);
    const bool hasNewBlueStars = blueStars > resultsBefore.blueStars;
    if (hasNewBlueStars) progress.blueStarTournament = &GetTournament(TournamentTypes::UserBlueStar);
}

// Collects what the popup needs to know when it celebrates the win.
WinPuData WonLevel::DescribeWin() const {
    const Results resultsNow = ReadResults();   // the player's record in this level, which already includes the win
    WinPuData data;
    data.levelStarter = controller.GetLevelStarter();
    data.progress = progress;
    data.level = controller.GetCurrentLevel();
    data.levelContext = controller.GetLevelContext();
    data.wasFirstWinOfLevel = !resultsBefore.HasWonOnMap();
    data.winCount = resultsNow.winCount;
    data.playedTileSetId = controller.GetTileSetId();
    data.levelResult = {
        .tileSetEventMode = controller.IsTileSetMode(),
        .score = score,
        .starScores = controller.GetCurrentLevel()->GetStarScores(),
        .starCount = stars,
        .isNewStar = resultsBefore.worldStars < resultsNow.worldStars,
    };
    if (!controller.IsTileSetMode()) {   // in the tile set event, players can't win blue stars, the points of a tournament
        data.levelResult.oldBlueStarCount = resultsBefore.blueStars;
        data.levelResult.newBlueStarCount = resultsNow.blueStars;
    }
    return data;
}

void WonLevel::CountWinsWithBoosters() {
    for (const BoostTypes boost : controller.GetModel()->GetBoosters())
        userData.GetProgress().AddLevelsWonWithBoost(boost, 1);
}

// Micro events are small tasks, for example to earn stars or to collect the fireflies ("watermarks") on tiles.
void WonLevel::CountForMicroEvents() {
    if (stars > resultsBefore.stars) MicroEventSetting::ProgressFor(MicroEvent::Goal::EarnStars, stars - resultsBefore.stars);
    const int watermarks = controller.GetModel()->GetCollectedWatermarks();
    if (watermarks >= 1) MicroEventSetting::ProgressFor(MicroEvent::Goal::CollectWatermarks, watermarks);
}

// Records that the player has won a level of the tile set event. The event has three levels. Players who win all three get a gift.
void WonLevel::RecordTileSetLevel() {
    progress.playedTileSetEventLevel = true;
    userData.GetSettings().ResetTilesetLevel();   // only tidies the saved data: the game doesn't read this value at present
    TileSetEventSetting& event = userData.GetProgress().GetTileSetEvent();
    const int levelNumber = event.GetLevelsPlayedInSession();   // 1 to 3, because the level counted as played when it started
    const bool isPossible = levelNumber >= 1 && levelNumber <= TileSetEventSetting::slots;
    Assert::IsTrue(isPossible, "Wrong amount of levels played in session: " + std::to_string(levelNumber));
    if (isPossible) event.SetTileSetWon(/*index=*/levelNumber - 1, true);
    userData.SyncWithServer();
}

// Lets the player go on to the next level or city. On the way, there can be a gate, which only opens for certain souvenirs.
void WonLevel::UnlockNext() {
    if (!controller.CountsForMap()) return;   // the level belongs to an event, or a tester has started it
    const WorldLevelIndex index = controller.GetCurrentLevel()->worldLevelIndex;
    progress.ApplyLevelProgress(
        userData.GetProgress().UnlockNextLevelOrWorldByLevelWon(index.worldIndex, index.levelIndex));
    // The player may win the level before a closed gate several times. They only reach the gate with their first win.
    const bool isFirstWin = !resultsBefore.HasWonOnMap();
    if (progress.closedGateReached && isFirstWin) progress.closedGateReachedJustNow = true;
}

// After a win, the player can open a gift box for free. Saves its content now, because the game may end before they do.
void WonLevel::ChooseFreeGift() {
    LateGifts& lateGifts = userData.GetProgress().GetLateGifts();
    // The player may still have the closed box of an earlier level, for example if they have just continued with the progress of
    // another phone. There is only room for one.
    lateGifts.GrantClosedBox();
    const WonGifts wonGifts(std::make_shared<WinPuData>(DescribeWin()));
    const GiftData gift = wonGifts.Make(/*openedCount=*/0);
    const GiftType type = controller.IsTileSetMode() ? GiftType::Tiles1 : GiftType::LevelWon1;
    lateGifts.SaveClosedBox({gift.goods, type, wonGifts.CountsAsSouvenir(gift)});
}

// Called when the player has won a level on the map. Reports a new best score to the server, and counts the win for tournaments. In
// one of them, the points are called blue stars. For levels after the last city ("EOC"), sends the player's complete state instead.
void WonLevel::ReportScore() {
    const int newBlueStars = GetScoreInCurrentTournament(levelRecord, TournamentTypes::UserBlueStar) - resultsBefore.blueStars;
    controller.IncreaseProgress(ChallengeType::BlueStars, std::max(newBlueStars, 0));
    if (dynamic_cast<const EOCLevelContext*>(controller.GetLevelContext().get())) {
        progress.isEOCLevel = true;
        userData.SyncWithServer();
        return;
    }
    if (newBlueStars > 0) RegisterFor(TournamentTypes::UserBlueStar);
    const bool isBetterThanBefore = newBlueStars > 0 || score > resultsBefore.maxScore;   // true for each first win
    if (!isBetterThanBefore) return;

    if (!resultsBefore.HasWonOnMap()) RecordFirstWin();
    const WorldLevelIndex index = controller.GetCurrentLevel()->worldLevelIndex;
    userData.GetCloudSync().SyncLevelScoreWithServer(index.worldIndex, index.levelIndex);
}

// Called when the player has won a level for the first time. In a certain tournament, they get points for that: the fewer attempts
// they needed, the more points. This stores the points for the map and for the popup that celebrates the win.
void WonLevel::RecordFirstWin() {
    RegisterFor(TournamentTypes::UserFirstWins);
    // The "score" of a level in this tournament is the number of attempts. It was saved a moment ago, together with the win.
    const int attempts = levelRecord.GetTournamentScore(TournamentTypes::UserFirstWins).GetScore();
    if (attempts < 1) return;   // the player can't take part in the tournament at the moment
    const int points = DataFramework::Get<GameConfigBehaviour>()->GetUI().firstWinsTournaments.GetPoints(attempts);
    if (points < 1) return;
    progress.firstWinsRetryCount = attempts - 1;
    progress.firstWinsScore = points;
}

// Called when the player has earned points for a tournament by a win. Updates their score there, and saves that they take part.
void WonLevel::RegisterFor(TournamentTypes type) {
    const TournamentHandler& tournament = GetTournament(type);
    tournament.UpdateCachedScore();
    TournamentSetting& setting = userData.GetSettings().GetTournamentSetting(type);
    // Don't use `<` here, because a new series of tournaments may start with a lower ID.
    const bool isRegistered = setting.GetLastParticipatedId() == tournament.GetConfiguredId();
    if (isRegistered || !tournament.CanParticipate()) return;   // for example, the tournament may have just ended
    setting.SetLastParticipatedId(tournament.GetConfiguredId());
}

// Players get up to three stars for a won level. Counts these stars for daily tasks and for events.
void WonLevel::CountStarsForEvents() {
    // In cities, only stars count that the player hasn't won in this level before.
    const bool isInCity = controller.GetLevelContext()->IsOfCity();
    const int newStars = isInCity ? std::max(stars - resultsBefore.stars, 0) : stars;
    if (newStars > 0) controller.IncreaseProgress(ChallengeType::Stars, newStars);
    if (controller.IsTileSetMode()) return;   // levels of the tile set event only count for daily tasks
    if (newStars > 0) DataFramework::Get<Challenges>()->IncreaseSpinWheelStars(newStars);   // for the daily wheel
    CollectBattlePassPoints();
}

// Only the first win of a level earns points for the city pass. For other wins, AddCollectedPoints(0) resets the number of points
// that the map shows as new.
void WonLevel::CollectBattlePassPoints() {
    const auto battlePass = DataFramework::Get<BattlePassManager>();
    if (!battlePass->HasBattlePass()) return;
    const bool isFirstWin = resultsBefore.winCount == 0;
    const bool isMarkedHard = controller.GetCurrentLevel()->IsMarkedHard();
    battlePass->AddCollectedPoints(isFirstWin ? battlePass->CalculatePoints(resultsBefore.loses, isMarkedHard) : 0);
}

}  // namespace Corvex::Zuzivaz
