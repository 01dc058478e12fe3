#include "game/reports/AnalyticsDataDispatcherVN.h"

#include <cmath>

#include "game/backend/AWSCognitoLambda.h"
#include "game/board/content/LevelContext.h"
#include "game/board/model/GameModel.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/logins/AppleSignInHelper.h"
#include "game/logins/FBHandler.h"
#include "game/logins/GoogleSignInHelper.h"
#include "game/play/GameController.h"
#include "game/play/ZuzivazSceneManager.h"
#include "game/reports/Snapshots.h"
#include "game/reports/VantorAnalyticsHelper.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "sdk/analytics/events/Crm.h"
#include "sdk/analytics/events/Progress.h"
#include "sdk/analytics/events/Pvp.h"
#include "sdk/analytics/events/Social.h"

namespace Corvex::AnalyticsDataDispatching {
namespace {

using namespace vn::analytics::event;
using Vantor::AnalyticsSdk::AnalyticsCallbacks;
using Vantor::AnalyticsSdk::AnalyticsService;
using Vantor::AnalyticsSdk::Put;
using Zuzivaz::ZuzivazSceneManager;
using ItemRecord = AnalyticsItemReceivedData;

UserDataBehaviour& GetUserData() { return *DataFramework::Get<UserDataBehaviour>(); }

const Zuzivaz::GameController* FindController() {
    return ZuzivazSceneManager::IsNull() ? nullptr : &ZuzivazSceneManager::GetInstance().GetGameController();
}

const GameConfigurationWrapper* FindConfiguration() { return DataFramework::Get<GameConfigBehaviour>()->GetGameConfiguration(); }

std::string GetLinkedId() {
    const auto* configuration = FindConfiguration();
    return configuration ? configuration->myLinkedCognitoId : "";
}

// Fills the free entries of an event.
class Entries {
public:
    template <class Event>
    explicit Entries(Event& event) : map(event.header.customData.emplace()) {}

    Entries& Text(std::string_view key, const AnalyticsValue& value) {   // an empty one where there is none
        Put(map, key, value.ToText());
        return *this;
    }
    Entries& IfPresent(std::string_view key, const AnalyticsValue& value) { return value.IsNull() ? *this : Text(key, value); }
    template <class T>
    Entries& Always(std::string_view key, const std::optional<T>& value) { return Text(key, value.value_or(T())); }
    Entries& Timestamp(const PlayerSnapshots& player) { return Text("localTimestamp", player.otherData.GetLocalTimestamp()); }

    Entries& Merge(const AnalyticsData& data) {
        for (const auto& [key, value] : data.GetDataDict()) IfPresent(key, value);
        return *this;
    }
    Entries& MergeAll(const PlayerSnapshots& player, const AnalyticsData& data) {
        return Merge(player.inventoryData).Merge(player.otherData).Merge(player.progressData).Merge(data);
    }

private:
    AvroMap<std::string>& map;
};

template <class Event>
UUID Send(Event& event) { return AnalyticsService::GetService().Send(event); }

void SendProgress(TaskType type, GameTaskTimeline timeline, const std::function<void(Entries&)>& fill,
                  const std::string& taskId = {}) {
    GameProgress event{.taskType = type, .timeline = timeline};
    if (!taskId.empty()) event.taskId = taskId;
    Entries entries(event);
    fill(entries);
    Send(event);
}

// What start and end of a round have in common.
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
        .Always("matchesLeft", data.GetMatchGoalTilesLeft())
        .Always("teddiesLeft", data.GetTeddyGoalTiles())
        .Always("goldTilesLeft", data.GetGoldGoalTiles())
        .Always("trunksLeft", data.GetTrunksLeft())
        .Always("matchesDone", data.GetMatchesDone());
}

// Prices that don't fit are left out: a pack of 100 dollars costs millions elsewhere.
std::optional<int> ToThousandths(const std::optional<Decimal>& price) {
    if (!price) return {};
    double thousandths = static_cast<double>(price->digits) * 1000;
    for (int i = 0; i < price->scale; ++i) thousandths /= 10;
    if (std::abs(thousandths) > std::numeric_limits<int>::max()) return {};
    return static_cast<int>(thousandths + (thousandths < 0 ? -1e-6 : 1e-6));
}

// The store's proof. What can't be read costs the proof alone, and the log learns no more than its length.
void AddReceipt(Transaction& event, const std::string& payload) {
    const StoreTypes store = AWSCognitoLambda::GetStoreType();
    if (payload.empty()) return;
    if (store == StoreTypes::AppleAppStore) {
        event.appleReceipt = AppleReceipt{payload};
        return;
    }
    const Engine::Json proof = Engine::Json::parse(payload, nullptr, false);
    const auto read = [&](const char* key) {
        return proof.is_object() && proof.contains(key) && proof[key].is_string() ? proof[key].get<std::string>() : "";
    };
    const GoogleReceipt google{read("json"), read("signature")};
    const AmazonReceipt amazon{read("userId"), read("receiptId")};
    if (store == StoreTypes::GooglePlayStore && !google.receipt.empty()) {
        event.googleReceipt = google;
    } else if (store == StoreTypes::AmazonAppStore && !amazon.receipt.empty()) {
        event.amazonReceipt = amazon;
    } else if (store == StoreTypes::GooglePlayStore || store == StoreTypes::AmazonAppStore) {
        Logger::Log(Logger::LogCode::ReceiptParseFail, fmt::format("a receipt of {} bytes", payload.size()));
    }
}

Identifier GetMyFacebookId() {
    const std::string id = DataFramework::Get<FBHandler>()->GetUserId();
    return {IdType::FacebookId, id.empty() ? "Unknown" : id};
}

void SendConnection(ConnectChange change, const PlayerSnapshots& player) {
    const std::string linkedId = GetLinkedId();
    if (linkedId.empty()) return;
    SocialConnect event{.changeType = change, .network = SocialNetwork::Facebook, .networkId = GetMyFacebookId()};
    Entries(event).Text("CognitoId", linkedId).Timestamp(player);
    Send(event);
}

AnalyticsCallbacks::Identifiers GetIdentifiers() {
    AnalyticsCallbacks::Identifiers ids;
    const auto add = [&](IdType type, const std::string& id) {
        if (!id.empty()) ids[type] = id;
    };
    add(IdType::FacebookId, DataFramework::Get<FBHandler>()->GetUserId());
    add(IdType::ThirdPartyUserIdentifier, GetLinkedId());
    const auto google = DataFramework::Get<GoogleSignInHelper>();
    const auto apple = DataFramework::Get<AppleSignInHelper>();
    if (google->IsSignedIn()) add(IdType::GooglePlayServices, google->GetUserId());
    if (apple->IsSignedIn()) add(IdType::SignInWithAppleUserId, apple->GetUserId());
    add(IdType::GoogleAdvertisingId, AnalyticsDataDispatcher::adId.value_or(""));
    return ids;
}

}  // namespace

AnalyticsCallbacks AnalyticsDataDispatcherVN::GetCallbacks() {
    AnalyticsCallbacks callbacks;
    callbacks.connectionType = &VantorAnalyticsHelper::GetConnectionType;
    callbacks.deviceToken = [] { return std::optional(DataFramework::Get<AnalyticsDataDispatcher>()->deviceToken); };
    callbacks.gameBalances = [] { return std::optional(VantorAnalyticsHelper::GetGameBalances()); };
    callbacks.playerState = [] { return std::optional(GetPlayerState()); };
    callbacks.openInfo = [] { return std::optional(std::string()); };
    callbacks.identifiers = &GetIdentifiers;
    return callbacks;
}

PlayerState AnalyticsDataDispatcherVN::GetPlayerState() {
    PlayerState state{.maxProgress = GetUserData().GetProgress().GetMaxEngagedLevel(), .levelId = 0};
    AvroMap<std::string> custom;
    if (const auto* controller = FindController(); controller && controller->GetLevelContext()) {
        const int level = Zuzivaz::GameController::GetCurrentAbsLevel();
        const bool isEndOfContent = dynamic_cast<const Zuzivaz::EOCLevelContext*>(controller->GetLevelContext().get()) != nullptr;
        if (!controller->IsTileSetMode()) state.levelId = level;
        state.currentRoundUUID = controller->GetCurrentLevelUUID();
        if (controller->IsTileSetMode()) custom.emplace_back("TileSetLevel", std::to_string(level));
        if (isEndOfContent) custom.emplace_back("EOCLevel", std::to_string(level));
    }
    for (const auto [name, prediction] : GetUserData().GetSettings().GetPredictions()) {
        custom.emplace_back(name, prediction.GetValue() ? "True" : "False");
    }
    if (!custom.empty()) state.customStates = std::move(custom);
    return state;
}

AnalyticsDataDispatcherVN::AnalyticsDataDispatcherVN(AnalyticsDataDispatcher& analytics) {
    RegisterOnEvents(analytics);
    analytics.InvokeMissingEvents(*this);
}

void AnalyticsDataDispatcherVN::RegisterOnEvents(AnalyticsDataDispatcher& analytics) {
    using VN = AnalyticsDataDispatcherVN;
    constexpr std::string_view typedAlone[] = {"MenuSceneLoading", "CMPConsented", "CasualTilesetSelected",
                                               "AdjustAttributionChanged"};
    for (AnalyticsEvent<>* event : analytics.GetEvents()) {
        const bool isTyped = std::ranges::find(typedAlone, event->GetName()) != std::end(typedAlone);
        if (!isTyped) event->Add<&VN::RecordEvent>(this);
    }
    analytics.onInitialLoadStarted.Add<&VN::OnInitialLoadStarted>(this);
    analytics.onInitialLoadCompleted.Add<&VN::OnInitialLoadCompleted>(this);
    analytics.onDogPlaced.Add<&VN::OnDogPlaced>(this);
    analytics.onLastLevelWon.Add<&VN::OnLevelWon>(this);
    analytics.onLevelStarted.Add<&VN::OnLevelStarted>(this);
    analytics.onLevelWon.Add<&VN::OnLevelWon>(this);
    analytics.onLevelLost.Add<&VN::OnLevelLost>(this);
    analytics.onLevelCancelled.Add<&VN::OnLevelCancelled>(this);
    analytics.onSceneLoadingStarted.Add<&VN::OnSceneLoadingStarted>(this);
    analytics.onSceneLoadingCompleted.Add<&VN::OnSceneLoadingCompleted>(this);
    analytics.onMenuSceneLoading.Add<&VN::OnMenuLoadingStep>(this);
    analytics.onPurchaseCurrencySucceeded.Add<&VN::OnPurchaseCurrencySucceeded>(this);
    analytics.onTournamentStartedSeen.Add<&VN::OnTournamentStartedSeen>(this);
    analytics.onTournamentEndedSeen.Add<&VN::OnTournamentEndedSeen>(this);
    analytics.onHeartSent.Add<&VN::OnSendHeart>(this);
    analytics.onHeartReceived.Add<&VN::OnReceivedHeart>(this);
    analytics.onGiftReceived.Add<&VN::OnGiftReceived>(this);
    analytics.onPopupViewed.Add<&VN::OnViewedPopup>(this);
    analytics.onThirdPartyLoginFailed.Add<&VN::OnThirdPartyLoginFailed>(this);
    analytics.onThirdPartyLoginCancelled.Add<&VN::OnThirdPartyLoginCancelled>(this);
    analytics.onFacebookIdSet.Add<&VN::OnFacebookIdSet>(this);
    analytics.onLog.Add<&VN::OnLog>(this);
    analytics.onUITouched.Add<&VN::OnUITouched>(this);
    analytics.onTileTouched.Add<&VN::OnTileTouched>(this);
    analytics.onFTUEStarted.Add<&VN::OnFTUEProgress>(this);
    analytics.onFTUEClosed.Add<&VN::OnFTUEProgress>(this);
    analytics.onFTUEStepped.Add<&VN::OnFTUEProgress>(this);
    analytics.onAppRated.Add<&VN::OnAppRated>(this);
    analytics.onItemReceived.Add<&VN::OnItemReceived>(this);
    analytics.onTileSetClaimed.Add<&VN::OnTileSetClaimed>(this);
    analytics.onChallengeStarted.Add<&VN::OnChallengeStarted>(this);
    analytics.onChallengeProgress.Add<&VN::OnChallengeProgress>(this);
    analytics.onChallengeClaimed.Add<&VN::OnChallengeClaimed>(this);
    analytics.onAdLoading.Add<&VN::OnAdLoading>(this);
    analytics.onAdLoaded.Add<&VN::OnAdLoaded>(this);
    analytics.onAdFailedToLoad.Add<&VN::OnAdLoaded>(this);
    analytics.onAdShowAttempt.Add<&VN::OnAdShown>(this);
    analytics.onAdButtonReady.Add<&VN::OnAdLoaded>(this);
    analytics.onAdButtonClicked.Add<&VN::OnAdClicked>(this);
    analytics.onExperimentRunning.Add<&VN::OnExperimentRunning>(this);
    analytics.onAdjustAttributionChanged.Add<&VN::OnAdjustAttributionChanged>(this);
    analytics.onCorvexEventProgression.Add<&VN::OnCorvexEventProgression>(this);
    analytics.onCMPConsented.Add<&VN::OnCMPConsented>(this);
    analytics.onStormBoostActivated.Add<&VN::OnStormActivated>(this);
    analytics.onCasualTilesetSelected.Add<&VN::OnCasualTilesetSelected>(this);
}

void AnalyticsDataDispatcherVN::RecordEvent(const AnalyticsEventArgs<>& e) {
    if (const auto* configuration = FindConfiguration()) {
        const auto& filtered = configuration->filteredMobileAnalyticEvents;
        if (std::ranges::find(filtered, e.eventName) != filtered.end()) return;
    }
    GameCustom event{.eventName = std::string(e.eventName)};
    auto& entries = event.header.customData.emplace();
    const AnalyticsData* sources[] = {e.eventData.get(), &e.player.inventoryData, &e.player.otherData, &e.player.progressData};
    std::size_t count = 2;
    for (const AnalyticsData* source : sources) count += source->GetDataDict().GetCount();
    entries.reserve(count);
    for (const AnalyticsData* source : sources) {   // none has a key of another
        for (const auto& [key, value] : source->GetDataDict()) {
            if (!value.IsNull()) entries.emplace_back(key, value.ToText());
        }
    }
    entries.emplace_back("eventId", std::to_string(GetUserData().GetAndIncreaseEventVNId()));
    entries.emplace_back("localTimestamp", GetLocalTimestamp());
    Send(event);
}

// Rounds, goods and purchases.

void AnalyticsDataDispatcherVN::OnLevelStarted(const Args<AnalyticsLevelData>& e) {
    const auto* controller = FindController();
    if (!controller || controller->GetCurrentLevelUUID().IsEmpty()) return;
    const AnalyticsLevelData& data = *e.eventData;
    RoundStart event{.roundUUID = controller->GetCurrentLevelUUID()};
    Entries entries(event);
    DescribeRound(entries, data);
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
        .Timestamp(e.player);
    Send(event);
}

void AnalyticsDataDispatcherVN::RecordRoundEnd(const Args<AnalyticsLevelData>& e, ResultType result) {
    const auto* controller = FindController();
    if (!controller || !controller->GetModel()) return;
    const AnalyticsLevelData& data = *e.eventData;
    RoundEnd event{
        .roundDurationMs = data.GetRoundDuration().value_or(0),
        .attemptAtLevel = data.GetAttemptAtLevel().value_or(0),
        .roundInSession = GetUserData().GetRoundInSession(),
        .resultType = result,
        .roundUUID = data.GetRoundUUID().value_or(UUID()),
        .score = controller->GetModel()->GetGameScore(),
        .levelSeedData = AnalyticsValue(data.GetLevelSeedData()).ToText(),
    };
    Entries entries(event);
    DescribeRound(entries, data);
    entries.IfPresent("ContinuesUsed", data.GetContinuesUsed())
        .IfPresent("BombContinuesUsed", data.GetBombContinuesUsed())
        .IfPresent("ShuffleContinuesUsed", data.GetShuffleContinuesUsed())
        .IfPresent("NewStars", data.GetNewStars())
        .MergeAll(e.player, data);
    Send(event);
}

void AnalyticsDataDispatcherVN::OnItemReceived(const Args<ItemRecord>& e) {
    const ItemRecord& data = *e.eventData;
    const Action action = data.GetAction();
    vn::analytics::event::ItemAction event{.action = action, .itemDeltas = VantorAnalyticsHelper::GetBalanceChanges(data)};
    Entries entries(event);
    entries.Always("reason", data.GetReason())
        .IfPresent("productId", data.GetProductId())
        .IfPresent("bundleId", data.GetBundleId())
        .Always("reasonGroup", data.GetReasonGroup())
        .Always("useCountInRound", data.GetUseCountInRound())
        .Always("IAPOfflineRecovery", data.GetIsOfflineRecovery())
        .Always("isLevelRetry", data.GetIsLevelRetry())
        .Always("collectablesEventId", data.GetCollectablesEventId())
        .Always("collectablesSetId", data.GetCollectablesSetId())
        .Always("collectablesCompletedSets", data.GetCollectablesCompletedSets())
        .Always("tournamentType", data.GetTournamentType())
        .Always("tournamentId", data.GetTournamentId())
        .Always("tournamentRank", data.GetTournamentRank())
        .Always("totalCreditValue", data.GetTotalCreditValue())
        .Always("totalDebitValue", data.GetTotalDebitValue())
        .IfPresent("leaderboardId", data.GetLeaderboardId())
        .IfPresent("giftBox.id", data.GetGiftBoxId())
        .IfPresent("giftBox.recipients", data.GetGiftBoxRecipients())
        .IfPresent("transactionId", data.GetTransactionId())
        .IfPresent("offfer.id", data.GetOfferId())
        .IfPresent("offfer.variantId", data.GetOfferVariantId())
        .IfPresent("offer.impressionId", data.GetOfferImpressionId())
        .IfPresent("offer.type", data.GetOfferType())
        .IfPresent("microEvent.id", data.GetMEId())
        .IfPresent("microEvent.variantId", data.GetMEVariantId())
        .IfPresent("microEvent.impressionId", data.GetMEImpressionId())
        .IfPresent("game.tilesLeft", data.GetTilesLeft())
        .Always("dog.dogAbsLevel", data.GetDogAbsLevel())
        .IfPresent("dog.startTimestamp", data.GetDogStartTimestamp())
        .IfPresent("dog.endTimestamp", data.GetDogEndTimestamp());
    for (auto& [key, value] : VantorAnalyticsHelper::GetValueChanges(data)) entries.Text(key, value);
    if (action == Action::BuyWithIAP || action == Action::BuyWithGameCurrency) event.productBundleId = data.GetProductId();
    if ((action == Action::Bonus || action == Action::AdsBonus) && data.GetReason()) {
        event.reasonForBonus = Engine::ToName(*data.GetReason());
    }
    entries.MergeAll(e.player, data);
    event.senderId = data.GetSenderId();
    event.transactionUUID = data.GetTransactionUUID();
    Send(event);
}

void AnalyticsDataDispatcherVN::OnPurchaseCurrencySucceeded(const Args<AnalyticsIAPData>& e) {
    const AnalyticsIAPData& data = *e.eventData;
    const PlayerState state = GetPlayerState();
    const auto offerId = data.GetOfferId();
    const Engine::Json bundle = {{"productId", data.GetProductId().value_or("")},
                                 {"bundleId", data.GetBundleId().value_or("")},
                                 {"offerId", offerId ? Engine::Json(*offerId) : Engine::Json()}};
    Transaction event{
        .storeTransactionId = data.GetTransactionId(),
        .productId = data.GetStoreSpecificId(),
        .extendedPriceThousandth = ToThousandths(data.GetItemPrice()),
        .isoCurrencyCode = VantorAnalyticsHelper::GetCurrencyType(data.GetCurrency().value_or("")),
        .environment = data.GetIsTestPurchase().value_or(false) ? ExecutionEnvironment::Development : ExecutionEnvironment::Production,
        .productBundleId = bundle.dump(),
    };
    if (data.GetItemReceivedData()) event.productDetails = VantorAnalyticsHelper::GetBalanceChanges(*data.GetItemReceivedData());
    AddReceipt(event, data.GetPayload().value_or(""));
    Entries(event)
        .IfPresent("max_progress", state.maxProgress)
        .IfPresent("level_id", state.levelId)
        .IfPresent("current_round_uuid", state.currentRoundUUID)
        .IfPresent("offfer.id", offerId)
        .IfPresent("offfer.variantId", data.GetOfferVariantId())
        .IfPresent("offer.impressionId", data.GetOfferImpressionId())
        .IfPresent("offer.type", data.GetOfferType())
        .MergeAll(e.player, data);
    const UUID uuid = Send(event);
    if (data.GetItemReceivedData()) data.GetItemReceivedData()->SetTransactionUUID(uuid);
}

void AnalyticsDataDispatcherVN::OnLog(const Args<AnalyticsLogData>& e) {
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
        .Timestamp(e.player);
    for (auto& [code, time] : AnalyticsDataDispatcher::loggedTimestamps) entries.Text("last" + Engine::ToName(code), time);
    Send(event);
}

// Steps of something longer.

void AnalyticsDataDispatcherVN::OnDogPlaced(const Args<AnalyticsDogData>& e) {
    SendProgress(TaskType::Quest, Timeline::Start, [&](Entries& entries) {
        entries.Text("DogCurrentScreen", e.eventData->GetCurrentScreen())
            .Always("LevelDistance", e.eventData->GetLevelDistance())
            .Timestamp(e.player);
    });
}

void AnalyticsDataDispatcherVN::OnMenuLoadingStep(const Args<AnalyticsMenuLoadingData>& e) {
    const auto step = e.eventData->GetStep();
    const Timeline end = e.eventData->GetIsLast().value_or(false) ? Timeline::End : Timeline::Update;
    SendProgress(TaskType::Other, step == 0 ? Timeline::Start : end, [&](Entries& entries) {
        entries.Text("category", "loading").Text("sub_category", "menuStep").Text("step", step).Timestamp(e.player);
    });
}

void AnalyticsDataDispatcherVN::RecordSceneLoading(const Args<AnalyticsSceneLoadingData>& e, Timeline timeline) {
    const auto scene = e.eventData->GetSceneName();
    SendProgress(TaskType::Other, timeline, [&](Entries& entries) {
        entries.Text("category", "loading")
            .Text("sub_category", scene == "MenuScene" ? std::optional<std::string>("main_menu") : scene)
            .Timestamp(e.player);
        if (timeline == Timeline::End) entries.Always("total_time", e.eventData->GetLoadingDurationInSeconds());
    });
}

void AnalyticsDataDispatcherVN::OnTileSetClaimed(const Args<AnalyticsTileSetData>& e) {
    if (!e.eventData->GetId()) return;
    SendProgress(TaskType::Collection, Timeline::End, [&](Entries& entries) {
        entries.Text("TileSetId", e.eventData->GetId()).Timestamp(e.player);
    }, "TileSet");
}

void AnalyticsDataDispatcherVN::RecordChallenge(const Args<AnalyticsChallengeData>& e, Timeline timeline) {
    const std::string type = e.eventData->GetType().value_or("");
    if (type.empty()) return;
    SendProgress(TaskType::Quest, timeline, [&](Entries& entries) {
        entries.Always("Goal", e.eventData->GetGoalAmount())
            .Always("Progress", e.eventData->GetProgress())
            .Text("localTimestamp", GetLocalTimestamp());
    }, type);
}

// An entry of the record is one here, without the beginning that they all share.
void AnalyticsDataDispatcherVN::OnCorvexEventProgression(const Args<AnalyticsCorvexEventProgressionData>& e) {
    constexpr std::string_view beginning = "eventProgression.";
    const auto& data = *e.eventData;
    SendProgress(data.GetTaskType(), data.GetTimeline(), [&](Entries& entries) {
        for (const auto& [key, value] : data.GetDataDict()) {
            if (!key.starts_with(beginning)) continue;
            const std::string name = key.substr(beginning.size());
            if (name == "taskType" || name == "timeline") continue;
            const bool isOfAll = name.find('.') == name.npos;
            isOfAll ? entries.Text(name, value) : entries.IfPresent(name == "streakEvent.Won" ? "streakEvent.Win" : name, value);
        }
        entries.Timestamp(e.player);
    }, data.GetImpressionId().value_or(""));
}

void AnalyticsDataDispatcherVN::OnStormActivated(const Args<AnalyticsStormBoostData>& e) {
    if (!e.eventData->GetActivated()) return;
    SendProgress(TaskType::Other, Timeline::Update, [&](Entries& entries) {
        entries.Text("eventType", e.eventData->GetEventType()).Text("activated", e.eventData->GetActivated()).Timestamp(e.player);
    });
}

// Popups.

void AnalyticsDataDispatcherVN::RecordPopup(const AnalyticsData& data, const PlayerSnapshots& player, const std::string& popup) {
    AppPopup event{.popupId = popup, .source = AppPopupSource::Game, .action = AppPopupAction::Custom, .customAction = "View"};
    Entries(event).Timestamp(player).Merge(data);
    Send(event);
}

void AnalyticsDataDispatcherVN::OnViewedPopup(const Args<AnalyticsNavigationData>& e) {
    const auto& data = *e.eventData;
    const std::string popup = data.GetPopupName().value_or("");
    if (popup.empty() || data.GetScreenName().value_or("").empty() || !data.GetIsAutoPu()) return;
    RecordPopup(data, e.player, popup);
}

void AnalyticsDataDispatcherVN::OnCMPConsented(const Args<AnalyticsCMPData>& e) { RecordPopup(*e.eventData, e.player, "CMP"); }

void AnalyticsDataDispatcherVN::OnCasualTilesetSelected(const Args<AnalyticsCasualTilesetSelectionData>& e) {
    RecordPopup(*e.eventData, e.player, "CasualTilesetSelection");
}

// Friends and tournaments.

void AnalyticsDataDispatcherVN::OnSendHeart(const Args<AnalyticsGiftingData>& e) {
    const std::string friendId = e.eventData->GetFriendFBId().value_or("");
    if (friendId.empty()) return;
    Inbox event{.source = Source::Client, .sendOrReceive = SendReceive::Send, .receiverId = Identifier{IdType::FacebookId, friendId},
                .messageSubject = "Heart", .messageDetails = "Heart"};
    Entries(event).Timestamp(e.player);
    Send(event);
}

void AnalyticsDataDispatcherVN::OnReceivedHeart(const Args<AnalyticsGiftingData>& e) {
    Inbox event{.source = Source::Server, .sendOrReceive = SendReceive::Receive, .messageSubject = "Heart", .messageDetails = "Heart"};
    Entries(event).Timestamp(e.player);
    Send(event);
}

void AnalyticsDataDispatcherVN::OnGiftReceived(const Args<AnalyticsGiftingData>& e) {
    Inbox event{.source = Source::Server, .sendOrReceive = SendReceive::Receive, .messageSubject = e.eventData->GetType(),
                .messageDetails = e.eventData->GetProductId()};
    Entries(event).Timestamp(e.player);
    Send(event);
}

void AnalyticsDataDispatcherVN::OnThirdPartyLoginFailed(const Args<AnalyticsLoginData>& e) {
    if (e.eventData->GetThirdPartyLoginType() == "Facebook") SendConnection(ConnectChange::FailedToConnect, e.player);
}
void AnalyticsDataDispatcherVN::OnThirdPartyLoginCancelled(const Args<AnalyticsLoginData>& e) {
    if (e.eventData->GetThirdPartyLoginType() == "Facebook") SendConnection(ConnectChange::Disconnect, e.player);
}
void AnalyticsDataDispatcherVN::OnFacebookIdSet(const AnalyticsEventArgs<>& e) { SendConnection(ConnectChange::Connect, e.player); }

void AnalyticsDataDispatcherVN::OnTournamentStartedSeen(const Args<AnalyticsTournamentData>& e) {
    const auto& data = *e.eventData;
    PvpJoinGroup event{.pvpUserId = GetLinkedId(), .eventId = data.GetId().value_or(""), .groupId = data.GetLeague().value_or("")};
    Entries(event).Text("type", data.GetType()).Timestamp(e.player).IfPresent("leaderboardId", data.GetLeaderboardId());
    Send(event);
}

void AnalyticsDataDispatcherVN::OnTournamentEndedSeen(const Args<AnalyticsTournamentData>& e) {
    const auto& data = *e.eventData;
    PvpFinalResult event{.pvpUserId = GetLinkedId(), .eventId = data.GetId().value_or(""), .groupId = data.GetLeague().value_or(""),
                         .score = data.GetScore().value_or(0), .position = data.GetOwnRank().value_or(-1)};
    Entries(event).Text("type", data.GetType()).Timestamp(e.player).IfPresent("leaderboardId", data.GetLeaderboardId());
    Send(event);
}

// The rest.

void AnalyticsDataDispatcherVN::OnFTUEProgress(const Args<AnalyticsFTUEData>& e) {
    const auto& data = *e.eventData;
    GameTutorial event{.wasSkipped = data.GetWasSkipped().value_or(false), .stepId = data.GetName().value_or(""),
                       .stepNum = data.GetStep().value_or(-1), .ftueVersion = data.GetVersion()};
    Entries(event).Text("tutorial_type", data.GetType()).Timestamp(e.player);
    Send(event);
}

void AnalyticsDataDispatcherVN::OnInitialLoadStarted(const AnalyticsEventArgs<>& e) {
    AppInit event{.timeline = AppInitTimeline::LoadStart};
    Entries(event).Timestamp(e.player);
    Send(event);
}
void AnalyticsDataDispatcherVN::OnInitialLoadCompleted(const Args<AnalyticsInitialLoadData>& e) {
    AppInit event{.timeline = AppInitTimeline::LoadEnd};
    Entries(event).Timestamp(e.player);
    Send(event);
}

void AnalyticsDataDispatcherVN::OnUITouched(const Args<AnalyticsUserInputData>& e) {
    const std::string path = e.eventData->GetComponentPath().value_or(""), place = e.eventData->GetTouchPos().value_or("");
    if (path.empty() || place.empty()) return;
    GameInteraction event{.interactionType = "Touch", .featureId = path, .description = "UITouched"};
    Entries(event).Text("position", place).Timestamp(e.player);
    Send(event);
}
void AnalyticsDataDispatcherVN::OnTileTouched(const Args<AnalyticsUserInputData>& e) {
    const std::string tile = e.eventData->GetTileType().value_or(""), place = e.eventData->GetTilePosition().value_or("");
    if (tile.empty() || place.empty()) return;
    GameInteraction event{.interactionType = "Touch", .featureId = tile, .description = "TileTouched"};
    Entries(event).Text("position", place).Timestamp(e.player);
    Send(event);
}

void AnalyticsDataDispatcherVN::OnAppRated(const Args<AnalyticsRateMeData>& e) {
    GameRate event{.rating = e.eventData->GetStars().value_or(0)};
    if (!e.eventData->GetReason().value_or("").empty()) event.triggerReason = e.eventData->GetReason();
    Entries(event).Timestamp(e.player);
    Send(event);
}

void AnalyticsDataDispatcherVN::RecordAd(const Args<AnalyticsAdData>& e, AdTimeline timeline) {
    const AnalyticsAdData& data = *e.eventData;
    const auto present = [](const std::optional<std::string>& text) { return text.value_or("").empty() ? std::nullopt : text; };
    AppAd event{.timeline = timeline,
                .placement = data.GetType() == "RewardedVideo" ? AdPlacement::Other : AdPlacement::Interstitial,
                .customPlacement = present(data.GetPlacement()),
                .adNetwork = present(data.GetClassName()),
                .adProvider = data.GetNetwork()};
    Entries(event)
        .Text("event", std::string(e.eventName))
        .Timestamp(e.player)
        .IfPresent("UIState", present(data.GetUIState()))
        .IfPresent("UIPlacement", present(data.GetUIPlacement()));
    Send(event);
}

void AnalyticsDataDispatcherVN::OnExperimentRunning(const Args<AnalyticsExperimentData>& e) {
    if (!e.eventData->GetExperimentName()) return;
    AbTestGroup event{.experimentTreatments = {{*e.eventData->GetExperimentName(), e.eventData->GetExperimentGroup()}}};
    Entries(event).Timestamp(e.player);
    Send(event);
}

void AnalyticsDataDispatcherVN::OnAdjustAttributionChanged(const Args<AnalyticsJsonData>& e) {
    const Engine::Json& attribution = e.eventData->GetData();
    const bool isAdOriented = attribution.is_object() && attribution.contains("trackerName") &&
                              attribution["trackerName"].dump().find("-ARO-") != std::string::npos;
    if (isAdOriented) GetUserData().GetSettings().SetIsAdOriented(true);
    RecordEvent({e.eventName, e.eventData, e.player});
}

}  // namespace Corvex::AnalyticsDataDispatching
