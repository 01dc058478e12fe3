#pragma once

#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/AnalyticsAdData.h"
#include "game/analytics/records/AnalyticsIAPData.h"
#include "game/analytics/records/AnalyticsLevelData.h"
#include "game/analytics/records/AppRecords.h"
#include "game/analytics/records/LevelFeatureRecords.h"
#include "game/analytics/records/LiveOpsRecords.h"
#include "game/analytics/records/ServiceRecords.h"
#include "game/analytics/records/SocialRecords.h"
#include "sdk/analytics/AnalyticsService.h"
#include "sdk/analytics/events/Ads.h"
#include "sdk/analytics/events/Rounds.h"

namespace Corvex::AnalyticsDataDispatching {

// Tells the maker's collector of everything. Each event goes there under its own name, with all that its record and the
// snapshots of the player say; many besides as one of the collector's own kinds, for which it has reports.
class AnalyticsDataDispatcherVN : public AnalyticsDataDispatcherBase {
public:
    explicit AnalyticsDataDispatcherVN(AnalyticsDataDispatcher& analytics);

    // What the SDK asks while it makes an event.
    static Vantor::AnalyticsSdk::AnalyticsCallbacks GetCallbacks();
    static vn::analytics::event::PlayerState GetPlayerState();

private:
    template <class Record>
    using Args = AnalyticsEventArgs<Record>;
    using Timeline = vn::analytics::event::GameTaskTimeline;
    using AdTimeline = vn::analytics::event::AppAdTimeline;

    void RegisterOnEvents(AnalyticsDataDispatcher& analytics);
    void RecordEvent(const AnalyticsEventArgs<>& e);   // under its own name

    void OnLevelStarted(const Args<AnalyticsLevelData>& e);
    void OnLevelWon(const Args<AnalyticsLevelData>& e) { RecordRoundEnd(e, vn::analytics::event::ResultType::Win); }
    void OnLevelLost(const Args<AnalyticsLevelData>& e) { RecordRoundEnd(e, vn::analytics::event::ResultType::Lose); }
    void OnLevelCancelled(const Args<AnalyticsLevelData>& e) { RecordRoundEnd(e, vn::analytics::event::ResultType::Close); }
    void RecordRoundEnd(const Args<AnalyticsLevelData>& e, vn::analytics::event::ResultType result);
    void OnItemReceived(const Args<AnalyticsItemReceivedData>& e);
    void OnPurchaseCurrencySucceeded(const Args<AnalyticsIAPData>& e);
    void OnLog(const Args<AnalyticsLogData>& e);

    void OnDogPlaced(const Args<AnalyticsDogData>& e);
    void OnMenuLoadingStep(const Args<AnalyticsMenuLoadingData>& e);
    void OnSceneLoadingStarted(const Args<AnalyticsSceneLoadingData>& e) { RecordSceneLoading(e, Timeline::Start); }
    void OnSceneLoadingCompleted(const Args<AnalyticsSceneLoadingData>& e) { RecordSceneLoading(e, Timeline::End); }
    void RecordSceneLoading(const Args<AnalyticsSceneLoadingData>& e, Timeline timeline);
    void OnTileSetClaimed(const Args<AnalyticsTileSetData>& e);
    void OnChallengeStarted(const Args<AnalyticsChallengeData>& e) { RecordChallenge(e, Timeline::Start); }
    void OnChallengeProgress(const Args<AnalyticsChallengeData>& e) { RecordChallenge(e, Timeline::Update); }
    void OnChallengeClaimed(const Args<AnalyticsChallengeData>& e) { RecordChallenge(e, Timeline::End); }
    void RecordChallenge(const Args<AnalyticsChallengeData>& e, Timeline timeline);
    void OnCorvexEventProgression(const Args<AnalyticsCorvexEventProgressionData>& e);
    void OnStormActivated(const Args<AnalyticsStormBoostData>& e);

    void OnViewedPopup(const Args<AnalyticsNavigationData>& e);
    void OnCMPConsented(const Args<AnalyticsCMPData>& e);
    void OnCasualTilesetSelected(const Args<AnalyticsCasualTilesetSelectionData>& e);
    void RecordPopup(const AnalyticsData& data, const PlayerSnapshots& player, const std::string& popup);

    void OnSendHeart(const Args<AnalyticsGiftingData>& e);
    void OnReceivedHeart(const Args<AnalyticsGiftingData>& e);
    void OnGiftReceived(const Args<AnalyticsGiftingData>& e);
    void OnThirdPartyLoginFailed(const Args<AnalyticsLoginData>& e);
    void OnThirdPartyLoginCancelled(const Args<AnalyticsLoginData>& e);
    void OnFacebookIdSet(const AnalyticsEventArgs<>& e);
    void OnTournamentStartedSeen(const Args<AnalyticsTournamentData>& e);
    void OnTournamentEndedSeen(const Args<AnalyticsTournamentData>& e);

    void OnFTUEProgress(const Args<AnalyticsFTUEData>& e);
    void OnInitialLoadStarted(const AnalyticsEventArgs<>& e);
    void OnInitialLoadCompleted(const Args<AnalyticsInitialLoadData>& e);
    void OnUITouched(const Args<AnalyticsUserInputData>& e);
    void OnTileTouched(const Args<AnalyticsUserInputData>& e);
    void OnAppRated(const Args<AnalyticsRateMeData>& e);
    void OnAdLoading(const Args<AnalyticsAdData>& e) { RecordAd(e, AdTimeline::LoadStart); }
    void OnAdLoaded(const Args<AnalyticsAdData>& e) { RecordAd(e, AdTimeline::LoadEnd); }
    void OnAdShown(const Args<AnalyticsAdData>& e) { RecordAd(e, AdTimeline::Shown); }
    void OnAdClicked(const Args<AnalyticsAdData>& e) { RecordAd(e, AdTimeline::Clicked); }
    void RecordAd(const Args<AnalyticsAdData>& e, AdTimeline timeline);
    void OnExperimentRunning(const Args<AnalyticsExperimentData>& e);
    void OnAdjustAttributionChanged(const Args<AnalyticsJsonData>& e);
};

}  // namespace Corvex::AnalyticsDataDispatching
