#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/AnalyticsAdData.h"
#include "game/analytics/records/AppRecords.h"
#include "game/analytics/records/LevelFeatureRecords.h"
#include "game/analytics/records/ServiceRecords.h"
#include "game/reports/collector/CollectorEvents.h"
#include "sdk/analytics/events/Ads.h"
#include "sdk/analytics/events/Identity.h"
#include "sdk/analytics/events/Progress.h"

namespace Corvex::AnalyticsDataDispatching {
namespace {

using namespace vn::analytics::event;
template <class Record>
using Args = AnalyticsEventArgs<Record>;

using OptionalText = std::optional<std::string>;
OptionalText NullIfEmpty(const OptionalText& text) { return text.value_or("").empty() ? std::nullopt : text; }

// --- Start and errors

void SendStep(AppInitTimeline timeline, const PlayerSnapshots& player) {
    AppInit event{.timeline = timeline};
    Entries(event).LocalTime(player);
    Send(event);
}
void OnInitialLoadStarted(const AnalyticsEventArgs<>& e) { SendStep(AppInitTimeline::LoadStart, e.player); }
void OnInitialLoadCompleted(const Args<AnalyticsInitialLoadData>& e) { SendStep(AppInitTimeline::LoadEnd, e.player); }

// Reports a warning or an error. Also adds when each known problem with the backend has last occurred.
void OnLog(const Args<AnalyticsLogData>& e) {
    const AnalyticsLogData& data = *e.eventData;
    if (data.GetType() == "Log") return;
    AppError event{.errorId = data.GetCode().value_or(""), .errorDescription = data.GetMessage()};
    Entries entries(event);
    entries.Text("errorType", data.GetType())
        .Text("errorDetails", data.GetDetails())
        .Text("errorPosition", data.GetPosition())
        .Text("errorStacktrace", data.GetStackTrace())
        .Text("isMainThread", data.GetIsMainThread())
        .Text("versionShaHash", e.player.otherData.GetGitShaHash())
        .LocalTime(e.player);
    for (auto& [code, time] : AnalyticsDataDispatcher::lastProblemTimes) entries.Text("last" + Engine::ToName(code), time);
    Send(event);
}

// Reports in which group of an experiment the player is.
void OnExperimentRunning(const Args<AnalyticsExperimentData>& e) {
    const auto experiment = e.eventData->GetExperimentName();
    if (!experiment) return;
    AbTestGroup event{.experimentTreatments = {{*experiment, e.eventData->GetExperimentGroup()}}};
    Entries(event).LocalTime(e.player);   // adds the date and time on the player's device
    Send(event);
}

// --- Popups

// Reports that the player has seen a popup, with everything that the game has recorded about it. The server has no action for that,
// so the game sends a custom one, "View".
template <class Record>
void SendPopup(const std::string& popup, const Args<Record>& e) {
    AppPopup event{.popupId = popup, .source = AppPopupSource::Game, .action = AppPopupAction::Custom, .customAction = "View"};
    Entries(event).LocalTime(e.player).Merge(*e.eventData);
    Send(event);
}

// Reports that a popup has opened. Leaves out records that don't tell which popup it was, on which screen, or whether it has opened
// by itself.
void OnViewedPopup(const Args<AnalyticsNavigationData>& e) {
    const AnalyticsNavigationData& data = *e.eventData;
    const auto popup = NullIfEmpty(data.GetPopupName());
    const bool isComplete = popup && NullIfEmpty(data.GetScreenName()) && data.GetIsAutoPu().has_value();
    if (isComplete) SendPopup(*popup, e);
}
void OnCMPConsented(const Args<AnalyticsCMPData>& e) { SendPopup("CMP", e); }
void OnCasualTilesetSelected(const Args<AnalyticsCasualTilesetSelectionData>& e) { SendPopup("CasualTilesetSelection", e); }

// --- Touches

// Reports what the player has touched, and where. `target` is the path of a button, or the type of a tile.
void SendTouch(const char* description, const OptionalText& target, const OptionalText& position, const PlayerSnapshots& player) {
    if (!NullIfEmpty(target) || !NullIfEmpty(position)) return;
    GameInteraction event{.interactionType = "Touch", .featureId = *target, .description = description};
    Entries(event).Text("position", position).LocalTime(player);
    Send(event);
}
void OnUITouched(const Args<AnalyticsUserInputData>& e) {
    SendTouch("UITouched", e.eventData->GetComponentPath(), e.eventData->GetTouchPos(), e.player);
}
void OnTileTouched(const Args<AnalyticsUserInputData>& e) {
    SendTouch("TileTouched", e.eventData->GetTileType(), e.eventData->GetTilePosition(), e.player);
}

// --- Tutorials, ratings, ads

// Reports a step of a tutorial ("first-time user experience"). Entries() adds what has no field of its own in the event.
void OnFTUEProgress(const Args<AnalyticsFTUEData>& e) {
    const AnalyticsFTUEData& data = *e.eventData;
    GameTutorial event{.wasSkipped = data.GetWasSkipped().value_or(false), .stepId = data.GetName().value_or(""),
                       .stepNum = data.GetStep().value_or(-1), .ftueVersion = data.GetVersion()};
    Entries(event).Text("tutorial_type", data.GetType()).LocalTime(e.player);
    Send(event);
}

void OnAppRated(const Args<AnalyticsRateMeData>& e) {
    GameRate event{.rating = e.eventData->GetStars().value_or(0), .triggerReason = NullIfEmpty(e.eventData->GetReason())};
    Entries(event).LocalTime(e.player);
    Send(event);
}

// Called when something happens to an ad, for example when it has loaded. Reports it to the publisher's server. For the server,
// each ad has four steps: it starts to load, has loaded, is shown, and is tapped. `timeline` is the step to report.
template <AppAdTimeline timeline>
void OnAdEvent(const Args<AnalyticsAdData>& e) {
    const AnalyticsAdData& data = *e.eventData;
    // Players choose to watch these videos, because they get a reward. The server counts all other ads as interstitials.
    const bool isRewardedVideo = data.GetType() == "RewardedVideo";
    // The game's ad service shows ads from several networks, and has a class for each of them. To the server, the service is the
    // "provider". But in `data`, the service is called the network.
    const auto networkClass = data.GetClassName(), provider = data.GetNetwork();
    AppAd event{.timeline = timeline,
                .placement = isRewardedVideo ? AdPlacement::Other : AdPlacement::Interstitial,
                .customPlacement = NullIfEmpty(data.GetPlacement()),
                .adNetwork = NullIfEmpty(networkClass),
                .adProvider = provider};
    Entries(event)
        .Text("event", std::string(e.eventName))
        .LocalTime(e.player)
        .IfPresent("UIState", NullIfEmpty(data.GetUIState()))
        .IfPresent("UIPlacement", NullIfEmpty(data.GetUIPlacement()));
    Send(event);
}

}  // namespace

// Chooses which events about the app are reported to the publisher's server, for example errors, popups and ads. Other functions do
// this for levels and goods. `sink` is the service that sends the reports.
void SubscribeAppEvents(AnalyticsDataDispatcher& analytics, AnalyticsDataDispatcherBase* sink) {
    analytics.onInitialLoadStarted.Add<&OnInitialLoadStarted>(sink);
    analytics.onInitialLoadCompleted.Add<&OnInitialLoadCompleted>(sink);
    analytics.onLog.Add<&OnLog>(sink);
    analytics.onExperimentRunning.Add<&OnExperimentRunning>(sink);
    analytics.onPopupViewed.Add<&OnViewedPopup>(sink);
    analytics.onCMPConsented.Add<&OnCMPConsented>(sink);
    analytics.onCasualTilesetSelected.Add<&OnCasualTilesetSelected>(sink);
    analytics.onUITouched.Add<&OnUITouched>(sink);
    analytics.onTileTouched.Add<&OnTileTouched>(sink);
    analytics.onFTUEStarted.Add<&OnFTUEProgress>(sink);
    analytics.onFTUEClosed.Add<&OnFTUEProgress>(sink);
    analytics.onFTUEStepped.Add<&OnFTUEProgress>(sink);
    analytics.onAppRated.Add<&OnAppRated>(sink);
    // The server only knows four steps of an ad, so several events count as the same step.
    analytics.onAdLoading.Add<&OnAdEvent<AppAdTimeline::LoadStart>>(sink);
    analytics.onAdLoaded.Add<&OnAdEvent<AppAdTimeline::LoadEnd>>(sink);
    analytics.onAdFailedToLoad.Add<&OnAdEvent<AppAdTimeline::LoadEnd>>(sink);
    analytics.onAdShowAttempt.Add<&OnAdEvent<AppAdTimeline::Shown>>(sink);
    analytics.onAdButtonReady.Add<&OnAdEvent<AppAdTimeline::LoadEnd>>(sink);   // a button appears when its video has loaded
    analytics.onAdButtonClicked.Add<&OnAdEvent<AppAdTimeline::Clicked>>(sink);
}

}  // namespace Corvex::AnalyticsDataDispatching
