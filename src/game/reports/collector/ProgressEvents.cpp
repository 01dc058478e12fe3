#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/AppRecords.h"
#include "game/analytics/records/LevelFeatureRecords.h"
#include "game/analytics/records/LiveOpsRecords.h"
#include "game/reports/Snapshots.h"
#include "game/reports/collector/CollectorEvents.h"
#include "sdk/analytics/events/Progress.h"

namespace Corvex::AnalyticsDataDispatching {
namespace {

using namespace vn::analytics::event;
using Timeline = GameTaskTimeline;
template <class Record>
using Args = AnalyticsEventArgs<Record>;

// Reports that a task has started, gone on or ended. To the collector, loading a scene is a task, too. `fill` adds the details.
void SendProgress(TaskType type, Timeline timeline, const std::function<void(Entries&)>& fill, const std::string& taskId = {}) {
    GameProgress event{.taskType = type, .timeline = timeline};
    if (!taskId.empty()) event.taskId = taskId;
    Entries entries(event);
    fill(entries);
    Send(event);
}

// --- Loading

// While the menu is loading, it reports each step. The first step is 0.
void OnMenuLoadingStep(const Args<AnalyticsMenuLoadingData>& e) {
    const auto step = e.eventData->GetStep();
    const bool isFirst = step == 0, isLast = e.eventData->GetIsLast().value_or(false);
    const Timeline timeline = isFirst ? Timeline::Start : isLast ? Timeline::End : Timeline::Update;
    SendProgress(TaskType::Other, timeline, [&](Entries& entries) {
        entries.Text("category", "loading").Text("sub_category", "menuStep").Text("step", step).LocalTime(e.player);
    });
}

// Reports that the game has started or finished loading a scene, and how long that took.
void OnSceneLoading(const Args<AnalyticsSceneLoadingData>& e, Timeline timeline) {
    const auto scene = e.eventData->GetSceneName();
    SendProgress(TaskType::Other, timeline, [&](Entries& entries) {
        entries.Text("category", "loading")
            .Text("sub_category", scene == "MenuScene" ? std::optional<std::string>("main_menu") : scene)
            .LocalTime(e.player);
        const bool isFinished = timeline == Timeline::End;
        if (isFinished) entries.OrDefault("total_time", e.eventData->GetLoadingDurationInSeconds());   // 0 if it is unknown
    });
}
void OnSceneLoadingStarted(const Args<AnalyticsSceneLoadingData>& e) { OnSceneLoading(e, Timeline::Start); }
void OnSceneLoadingCompleted(const Args<AnalyticsSceneLoadingData>& e) { OnSceneLoading(e, Timeline::End); }

// --- Tasks

// Reports that a dog was placed on the map, a few levels ahead of the player. The task is to reach the dog in time.
void OnDogPlaced(const Args<AnalyticsDogData>& e) {
    SendProgress(TaskType::Quest, Timeline::Start, [&](Entries& entries) {
        entries.Text("DogCurrentScreen", e.eventData->GetCurrentScreen())
            .OrDefault("LevelDistance", e.eventData->GetLevelDistance())
            .LocalTime(e.player);
    });
}

// Reports that the player has completed a tile set, and has taken it. To the collector, that is the end of a task called "TileSet".
void OnTileSetClaimed(const Args<AnalyticsTileSetData>& e) {
    if (!e.eventData->GetId()) return;
    const auto addDetails = [&](Entries& entries) { entries.Text("TileSetId", e.eventData->GetId()).LocalTime(e.player); };
    SendProgress(TaskType::Collection, Timeline::End, addDetails, /*taskId=*/"TileSet");
}

// Reports that a daily challenge has started, gone on or ended. The collector calls it a quest.
void RecordChallenge(const AnalyticsChallengeData& data, Timeline timeline) {
    const std::string challengeType = data.GetType().value_or("");
    if (challengeType.empty()) return;
    const auto addDetails = [&](Entries& entries) {
        entries.OrDefault("Goal", data.GetGoalAmount())   // 0 if it is unknown
            .OrDefault("Progress", data.GetProgress())
            .Text("localTimestamp", GetLocalTimestamp());   // the date and time on the player's device
    };
    SendProgress(TaskType::Quest, timeline, addDetails, /*taskId=*/challengeType);
}
void OnChallengeStarted(const Args<AnalyticsChallengeData>& e) { RecordChallenge(*e.eventData, Timeline::Start); }
void OnChallengeProgress(const Args<AnalyticsChallengeData>& e) { RecordChallenge(*e.eventData, Timeline::Update); }
void OnChallengeClaimed(const Args<AnalyticsChallengeData>& e) { RecordChallenge(*e.eventData, Timeline::End); }

// --- Timed events

constexpr std::string_view commonEntries[] = {"eventType", "eventGroup", "eventId", "numericId",
                                              "subId", "impressionId", "placement", "reason"};
constexpr std::string_view optionalEntries[] = {
    "battlePass.currentLevel", "battlePass.collectedPoints", "battlePass.isGolden", "battlePass.daysLeft", "battlePass.maxPoints",
    "battlePass.maxLevel", "spinwheel.currentSeed", "spinwheel.collectedStars", "spinwheel.spinUnlockable",
    "spinwheel.claimedNormalSpin", "spinwheel.claimedGoldenSpin", "spinwheel.purchasedGoldenSpin", "spinwheel.endTimestamp",
    "spinwheel.rewards", "superBooster.Activated", "superBooster.TimesActivated", "superBooster.BoosterType", "luckyStreak.Level",
    "streakEvent.Win", "streakEvent.StepsCompleted", "streakEvent.TotalLostStrikes", "streakEvent.LostStrikesPerStep",
    "streakEvent.CheckpointReached", "dogChallenge.reached", "dogChallenge.rewarded", "welcomeWeek.currentClaimIndex",
    "welcomeWeek.claimList", "welcomeWeek.rewardBundle", "welcomeWeek.finalRewardGoods", "welcomeWeek.contributionBundle",
    "welcomeWeek.finalContributionGoods", "miniTournament.PlayerStreak", "miniTournament.StageIndex", "miniTournament.StageResult",
    "miniTournament.IsWinFavourable", "miniTournament.ReasonForLosing", "miniTournament.Consolation", "miniTournament.StreakLost",
    "miniTournament.EventEndShown"};

// Reports the progress of a timed event, such as the city pass or the daily wheel. The optional entries only exist for some events.
void OnCorvexEventProgression(const Args<AnalyticsCorvexEventProgressionData>& e) {
    const auto& data = *e.eventData;
    const auto find = [&](std::string_view name) {
        const AnalyticsValue* value = data.GetDataDict().Find(fmt::format("eventProgression.{}", name));
        return value ? *value : AnalyticsValue();
    };
    SendProgress(data.GetTaskType(), data.GetTimeline(), [&](Entries& entries) {
        for (const std::string_view name : commonEntries) entries.Text(name, find(name));
        entries.LocalTime(e.player);
        for (const std::string_view name : optionalEntries) entries.IfPresent(name, find(name));
    }, data.GetImpressionId().value_or(""));
}

// Reports whether the storm, a booster, is active. Leaves out records that don't tell this.
void OnStormActivated(const Args<AnalyticsStormBoostData>& e) {
    const std::optional<bool> isActivated = e.eventData->GetActivated();
    if (!isActivated.has_value()) return;
    SendProgress(TaskType::Other, Timeline::Update, [&](Entries& entries) {
        entries.Text("eventType", e.eventData->GetEventType()).Text("activated", isActivated).LocalTime(e.player);
    });
}

}  // namespace

// Chooses which events about loading, tasks and timed events are reported to the publisher's server. `sink` is the service that
// sends the reports.
void SubscribeProgress(AnalyticsDataDispatcher& analytics, AnalyticsDataDispatcherBase* sink) {
    analytics.onMenuSceneLoading.Add<&OnMenuLoadingStep>(sink);
    analytics.onSceneLoadingStarted.Add<&OnSceneLoadingStarted>(sink);
    analytics.onSceneLoadingCompleted.Add<&OnSceneLoadingCompleted>(sink);
    analytics.onDogPlaced.Add<&OnDogPlaced>(sink);
    analytics.onTileSetClaimed.Add<&OnTileSetClaimed>(sink);
    analytics.onChallengeStarted.Add<&OnChallengeStarted>(sink);
    analytics.onChallengeProgress.Add<&OnChallengeProgress>(sink);
    analytics.onChallengeClaimed.Add<&OnChallengeClaimed>(sink);
    analytics.onCorvexEventProgression.Add<&OnCorvexEventProgression>(sink);
    analytics.onStormBoostActivated.Add<&OnStormActivated>(sink);
}

}  // namespace Corvex::AnalyticsDataDispatching
