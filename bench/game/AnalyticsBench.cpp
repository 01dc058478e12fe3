#include <benchmark/benchmark.h>

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/platform/Files.h"
#include "engine/scene/Templates.h"
#include "engine/scene/World.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/AnalyticsLevelData.h"
#include "game/analytics/records/AppRecords.h"
#include "game/foundation/hub/DataFramework.h"
#include "sdk/analytics/AnalyticsService.h"
#include "services/Services.h"

namespace Corvex::AnalyticsDataDispatching {
namespace {

using Vantor::AnalyticsSdk::AnalyticsService;
using Vantor::AnalyticsSdk::SentEvent;

struct Listener : AnalyticsDataDispatcherBase {
    void OnLevelWon(const AnalyticsEventArgs<AnalyticsLevelData>& e) { benchmark::DoNotOptimize(e.eventData); }
};

}  // namespace

static void SendWonLevel(benchmark::State& state) {
    const auto tree = Engine::Templates::Parse("<object><AnalyticsDataDispatcher/></object>");
    auto& analytics = *Engine::SceneObject::Instantiate(*tree).GetComponent<AnalyticsDataDispatcher>();
    Listener listener;
    analytics.onLevelWon.Add<&Listener::OnLevelWon>(&listener);
    for (auto _ : state) {
        AnalyticsLevelData record;
        record.SetWorldStarCount(5).SetAbsoluteNumber(5).SetRunningFTUE("text").SetStarred(5).SetNewStars(5)
            .SetRedStarCount(5).SetRedStarTournamentId(5).SetLuckyStreakLevel("text").SetWon(true)
            .SetMatchGoalTilesLeft(5).SetTeddyGoalTiles(5).SetGoldGoalTiles(5).SetTrunksLeft(5).SetMatchesDone(5)
            .SetContinueCount(5).SetContinueShown(5).SetScore(5).SetTimeSpendSec(0.5f).SetBombPowerUpsUsed(5)
            .SetHintPowerUpsUsed(5).SetShufflePowerUpsUsed(5).SetUndoPowerUpsUsed(5).SetDartPowerUpsUsed(5)
            .SetUndoCountInARow(5).SetBombContinuesUsed(5).SetShuffleContinuesUsed(5).SetSeed(5).SetModifiedSeed(true)
            .SetIsSeedAdjusted(true).SetIsSeedBlacklisted(true).SetUsedBombBoost(true).SetUsedScoreBoost(true)
            .SetUsedHighlightBoost(true).SetUsedBunnyBoost(true).SetUnlimitedBomb(0.5f).SetUnlimitedScore(0.5f)
            .SetUnlimitedBunny(0.5f).SetUnlimitedHighlight(0.5f).SetHasAllItems(true).SetSeedWinPercentage(0.5f)
            .SetTargetWinChance(0.5f).SetWinChanceChange(0.5f).SetTotalWinChance(0.5f).SetCurveTargetDifficulty(0.5f)
            .SetTargetDifficultySource("text").SetModifiedByNormalLevelModifier(0.5f).SetZeroBucketDrawn("text")
            .SetTargetBucket(5).SetActualBucket(5).SetWelcomeWagonActive(true).SetRetryThresholdReached(true)
            .SetRetryThreshold(5).SetCurrentRetries(5).SetHash("text").SetNoScoreHash("text").SetSelectedTileSetId(5)
            .SetPlayedTileSetEventId(5).SetEOCDifficultyFactor(0.5f).SetLosses(5).SetLevelType("text")
            .SetFirstWinsTournamentId(5).SetFirstWinsTournamentLevelScore(5).SetIsEOC(true).SetEOCTournamentId(5)
            .SetEOCTournamentLevelScore(5).SetAttemptAtLevel(5).SetContinuesUsed(5).SetRoundDuration(5)
            .SetRoundUUID(vn::analytics::event::UUID()).SetLevelSeedData(5).SetTilesetName("text")
            .SetOldDefaultTilesetCount(5).SetWatermarksInLevel(5).SetCollectedWatermarks(5).SetPossibleMatches(5)
            .SetAdjustedDate(5).SetSuperBoosterActive(true);
        analytics.FireLevelWon(std::move(record));
    }
    Engine::World::Reset();
}
BENCHMARK(SendWonLevel);

// Each event contains data about the player, and is passed to four services. That takes 110 µs. It must stay below 300 µs,
// because a won level sends ten events in one frame.
static void SendToAllServices(benchmark::State& state) {
    const auto folder = std::filesystem::temp_directory_path() / "analytics-bench";
    Engine::Files::SetDataFolder(folder);
    Engine::Log::SetPrinting(false);
    Services::Install();
    Engine::Clock::Stop();
    DataFramework::GetInstance()->Init();
    for (int i = 0; i < 300; ++i) Engine::World::Get().Step(1.0 / 60);
    std::size_t bytes = 0;
    AnalyticsService::GetService().onEventSent.Add([&](const SentEvent& event) { bytes += event.bytes.size(); });
    const auto analytics = DataFramework::Get<AnalyticsDataDispatcher>();
    for (auto _ : state) analytics->FireAppRated(AnalyticsRateMeData().SetStars(3));
    state.counters["bytes"] = benchmark::Counter(static_cast<double>(bytes), benchmark::Counter::kAvgIterations);
    if (bytes == 0) state.SkipWithError("no event was sent");
    Engine::World::Reset();
}
BENCHMARK(SendToAllServices)->Unit(benchmark::kMicrosecond);

}  // namespace Corvex::AnalyticsDataDispatching
