#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/AnalyticsLevelData.h"
#include "game/board/model/GameModel.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/play/GameController.h"
#include "game/play/ZuzivazSceneManager.h"
#include "game/reports/collector/CollectorEvents.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "sdk/analytics/events/Rounds.h"

namespace Corvex::AnalyticsDataDispatching {
namespace {

using namespace vn::analytics::event;
using LevelArgs = AnalyticsEventArgs<AnalyticsLevelData>;

// Returns the controller of the current level, or null if no level is open.
const Zuzivaz::GameController* FindController() {
    using Scene = Zuzivaz::ZuzivazSceneManager;
    return Scene::IsNull() ? nullptr : &Scene::GetInstance().GetGameController();
}

// Adds what the server gets at the start and at the end of a level: which level it is, how likely the player is to win it, and what
// is left to do. "EOC" is the Lantern Festival, whose levels follow after the last city. Each level has many boards, and the "seed"
// is the number of a board.
void DescribeRound(Entries& entries, const AnalyticsLevelData& data) {
    entries.IfPresent("AbsoluteLevelNumber", data.GetAbsoluteNumber())
        .IfPresent("SelectedTileSetId", data.GetSelectedTileSetId())
        .IfPresent("PlayedTileSetEventId", data.GetPlayedTileSetEventId())
        .IfPresent("IsEOC", data.GetIsEOC())
        .IfPresent("Seed", data.GetSeed())
        .IfPresent("SeedWinPercentage", data.GetSeedWinPercentage())
        .IfPresent("TargetWinChance", data.GetTargetWinChance())
        .IfPresent("WinChanceChange", data.GetWinChanceChange())
        .IfPresent("TotalWinChance", data.GetTotalWinChance())
        .IfPresent("adjustedDate", data.GetAdjustedDate())
        .IfPresent("WelcomeWagonActive", data.GetWelcomeWagonActive())
        .OrDefault("matchesLeft", data.GetMatchGoalTilesLeft())
        .OrDefault("teddiesLeft", data.GetTeddyGoalTiles())
        .OrDefault("goldTilesLeft", data.GetGoldGoalTiles())
        .OrDefault("trunksLeft", data.GetTrunksLeft())
        .OrDefault("matchesDone", data.GetMatchesDone());
}

// Called when the player starts a level. Reports it to the publisher's server, with the boosters that the player has chosen.
//
// Also reports why the game has chosen this board. Each board has a number, its "seed", and tests have shown how often it is won.
// Boards that are won about equally often form a "bucket". After some retries (the "threshold"), hard levels get an easier board.
void OnLevelStarted(const LevelArgs& e) {
    const auto* controller = FindController();
    const bool hasId = controller && !controller->GetCurrentLevelUUID().IsEmpty();
    if (!hasId) return;   // the server couldn't connect the start of the level with its end
    const AnalyticsLevelData& data = *e.eventData;
    RoundStart event{.roundUUID = controller->GetCurrentLevelUUID()};
    Entries entries(event);
    DescribeRound(entries, data);   // what the end of the level also reports
    entries.IfPresent("ModifiedSeed", data.GetModifiedSeed())
        .IfPresent("IsSeedAdjusted", data.GetIsSeedAdjusted())
        .IfPresent("IsSeedBlacklisted", data.GetIsSeedBlacklisted())
        .IfPresent("CurveTargetDifficulty", data.GetCurveTargetDifficulty())
        .IfPresent("TargetDifficultySource", data.GetTargetDifficultySource())
        .IfPresent("ModifiedByNormalLevelModifier", data.GetModifiedByNormalLevelModifier())
        .IfPresent("ZeroBucketDrawn", data.GetZeroBucketDrawn())
        .IfPresent("TargetBucket", data.GetTargetBucket())
        .IfPresent("ActualBucket", data.GetActualBucket())
        .IfPresent("RetryThreshold", data.GetRetryThreshold())
        .IfPresent("RetryThresholdReached", data.GetRetryThresholdReached())
        .IfPresent("CurrentRetries", data.GetCurrentRetries())
        .IfPresent("usedBombBoost", data.GetUsedBombBoost())
        .IfPresent("usedBunnyBoost", data.GetUsedBunnyBoost())
        .IfPresent("usedScoreBoost", data.GetUsedScoreBoost())
        .IfPresent("unlimitedBomb", data.GetUnlimitedBomb())
        .IfPresent("unlimitedBunny", data.GetUnlimitedBunny())
        .IfPresent("unlimitedScore", data.GetUnlimitedScore())
        .IfPresent("unlimitedHighlight", data.GetUnlimitedHighlight())
        .IfPresent("luckyStreakLevel", data.GetLuckyStreakLevel())
        .IfPresent("superBoosterActive", data.GetSuperBoosterActive())
        .IfPresent("possibleMatches", data.GetPossibleMatches())
        .LocalTime(e.player);
    Send(event);
}

// Called when the player has won, lost or quit a level ("round"). Reports the result to the publisher's server.
void RecordRoundEndEvent(ResultType result, const LevelArgs& e) {
    const auto* controller = FindController();
    if (!controller || !controller->GetModel()) return;   // the level is already closed, so its score isn't known any more
    const AnalyticsLevelData& data = *e.eventData;
    RoundEnd event{
        .roundDurationMs = 1000 * data.GetRoundDuration().value_or(0),
        .attemptAtLevel = data.GetAttemptAtLevel().value_or(0),
        .roundInSession = GetPlayer().GetRoundInSession(),
        .resultType = result,
        .roundUUID = data.GetRoundUUID().value_or(UUID()),
        .score = controller->GetModel()->GetGameScore(),
        .levelSeedData = AnalyticsValue(data.GetLevelSeedData()).ToText(),
    };
    Entries entries(event);
    DescribeRound(entries, data);   // what the start of the level has also reported
    entries.IfPresent("ContinuesUsed", data.GetContinuesUsed())   // how often they paid to play on after they had lost
        .IfPresent("BombContinuesUsed", data.GetBombContinuesUsed())
        .IfPresent("ShuffleContinuesUsed", data.GetShuffleContinuesUsed())
        .IfPresent("NewStars", data.GetNewStars())
        .MergeAll(e.player, data);
    Send(event);
}

void OnLevelWon(const LevelArgs& e) { RecordRoundEndEvent(ResultType::Win, e); }
void OnLevelLost(const LevelArgs& e) { RecordRoundEndEvent(ResultType::Lose, e); }
void OnLevelCancelled(const LevelArgs& e) { RecordRoundEndEvent(ResultType::Close, e); }

}  // namespace

// Chooses which events about levels are reported to the publisher's server. A "round" is one attempt at a level. `sink` is the
// service that sends the reports.
void SubscribeRounds(AnalyticsDataDispatcher& analytics, AnalyticsDataDispatcherBase* sink) {
    analytics.onLevelStarted.Add<&OnLevelStarted>(sink);
    analytics.onLevelWon.Add<&OnLevelWon>(sink);
    analytics.onLastLevelWon.Add<&OnLevelWon>(sink);
    analytics.onLevelLost.Add<&OnLevelLost>(sink);
    analytics.onLevelCancelled.Add<&OnLevelCancelled>(sink);
}

}  // namespace Corvex::AnalyticsDataDispatching
