#include "game/ads/AdLoader.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/core/Random.h"
#include "engine/core/Strings.h"
#include "engine/platform/Platform.h"
#include "game/ads/AdProvider.h"
#include "game/ads/consent/CmpUtils.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex::Ads::AdMob {

using namespace AnalyticsDataDispatching;
using Engine::Clock;

namespace {

AdsConfiguration& GetAdsConfiguration() { return DataFramework::Get<GameConfigBehaviour>()->GetAdsConfiguration(); }

// Advertisers can bid for the next ad that the player sees. Returns what the service for these bids has to know, or nothing if the
// configuration doesn't use this service.
std::map<std::string, std::string> DescribeForBidding(AdType type) {
    const std::string slot = AdsConfiguration::GetAmazonAdUUID(type);   // the service's own ID for this type of ad
    const bool isBiddingUsed = !AdsConfiguration::GetAmazonAppId().empty() && !slot.empty();
    if (!isBiddingUsed) return {};

    std::map<std::string, std::string> description = {{"slot", slot}};
    // The service gets fixed privacy codes, which are different for pictures and videos. Some ads can be either.
    const bool canBePicture = type != AdType::RewardedVideo, canBeVideo = type != AdType::Banner;
    if (canBePicture) description["us_privacy"] = "1YNN";   // the player was informed, and hasn't refused
    if (canBeVideo) description["aps_privacy"] = "1N--";    // the player wasn't informed
    return description;
}

}  // namespace

// --- Loading ads

// Ends a load that has taken too long, and starts the next load when it is due.
void AdLoader::Step() {
    const double now = Clock::GetRealtime();
    if (isLoading && now >= loadEndsAt) {
        isLoading = false;
        OnFailed("no answer");
    }
    if (nextLoadAt && now >= *nextLoadAt) Load();
}

bool AdLoader::CanLoad() const {
    return IAdNetwork::instance && provider.IsInitialized() && MayShow() && !Engine::Trim(GetUnitId()).empty() && !ad &&
           !isLoading;
}

std::string AdLoader::GetUnitId() const {
    if (currentTestAdGroup && currentTestAdGroup->type == type) return currentTestAdGroup->adUnitId;
    return GetAdsConfiguration().GetAdId(AdNetworkType::AdMob, type, unitIndex);
}

void AdLoader::ScheduleLoad() { nextLoadAt = Clock::GetRealtime() + secondsBetweenChecks; }

// Loads an ad in the background, so that it is ready when the game wants to show it. The ads come from several "ad units", and this
// function asks one of them. If that has no ad, OnFailed() goes on with the next one.
void AdLoader::Load() {
    if (!CanLoad()) return ScheduleLoad();   // tries again in a few seconds
    nextLoadAt.reset();
    NoteOrigin();
    // Analytics expects this event at the request for a banner. For all other ads, it expects the event when they arrive.
    if (type == AdType::Banner) Fire(&AnalyticsHub::FireAdLoading, MakeRecord());
    const int loadNumber = BeginLoad();
    const auto onAnswer = [this, loadNumber](const std::shared_ptr<IAd>& loaded, const std::string& error) {
        OnAnswer(loadNumber, loaded, error);
    };
    IAdNetwork::instance->Load(type, origin.unitId, MakeRequest(), OnMainThread(onAnswer));
}

// Notes for analytics where the next ad comes from. The game asks one ad unit after another until one has an ad. This is called a
// waterfall. By `waterfallGuid`, analytics recognizes which requests belong together.
void AdLoader::NoteOrigin() {
    const bool isNewWaterfall = unitIndex == 0;
    origin = {.unitId = GetUnitId(),
              .adGuid = Engine::Random::MakeGuid(),
              .waterfallGuid = isNewWaterfall ? Engine::Random::MakeGuid() : origin.waterfallGuid,
              .flowIndex = unitIndex};
}

// Called when an ad unit has answered to Load(). `loaded` is null if it has no ad for the player.
void AdLoader::OnAnswer(int loadNumber, const std::shared_ptr<IAd>& loaded, const std::string& error) {
    const bool isStillWanted = EndLoad(loadNumber);   // false after the timeout, because the game then goes on without this answer
    if (isStillWanted && loaded) {
        KeepAd(loaded);
    } else if (isStillWanted) {
        OnFailed(error);
    } else if (loaded) {
        loaded->Destroy();
    }
}

// Called when an ad has arrived. Keeps it until it is shown, and reports it to analytics.
void AdLoader::KeepAd(const std::shared_ptr<IAd>& loaded) {
    ad = loaded;
    Log("Loaded");
    // Analytics expects the event "ad loading" only now. Banners are an exception: Load() has already sent it for them.
    if (type != AdType::Banner) Fire(&AnalyticsHub::FireAdLoading, MakeRecord());
    Fire(&AnalyticsHub::FireAdLoaded, MakeRecord());
    unitIndex = failedRounds = 0;   // the search for the next ad starts anew, with the first ad unit
    ad->paid = OnMainThread([this](const AdValue& value) { ReportRevenue(MakeRecord(), value); });
    OnLoaded();
}

int AdLoader::BeginLoad() {
    isLoading = true;
    loadEndsAt = Clock::GetRealtime() + loadTimeout;
    return ++latestLoad;
}

bool AdLoader::EndLoad(int loadNumber) { return loadNumber == latestLoad && std::exchange(isLoading, false); }

// Called when an ad unit has no ad for the player, or doesn't answer in time. Reports that to analytics, and asks another ad unit.
void AdLoader::OnFailed(const std::string& error) {
    Log("FailedToLoad", error);
    AnalyticsAdData record = MakeRecord();
    record.SetMessage(error);
    Fire(&AnalyticsHub::FireAdFailedToLoad, std::move(record));
    const bool hasTesterChosenUnit = currentTestAdGroup.has_value();
    if (!hasTesterChosenUnit) LoadFromNextUnit();
}

// Asks the next ad unit for an ad. If all of them have failed, starts again with the first one. The first time, it does so at once.
// After that, it pauses before each new start, longer and longer, up to a minute.
void AdLoader::LoadFromNextUnit() {
    const int unitCount = static_cast<int>(GetAdsConfiguration().GetAdIds(AdNetworkType::AdMob, type).size());
    unitIndex = unitCount > 0 ? (unitIndex + 1) % unitCount : 0;
    const bool haveAllFailed = unitIndex == 0;
    if (!haveAllFailed) return Load();
    nextLoadAt = Clock::GetRealtime() + std::min(failedRounds, maxPauseFactor) * secondsPerFailedRound;
    ++failedRounds;
}

// Finds out whether a certain ad unit has an ad for the player, but never shows this ad. The game has a special ad unit that has no
// ads for players who are likely to pay for something soon. So its answer tells whether the player is one of them.
void AdLoader::Probe(const std::string& unitId, std::function<void(bool hasAd)> answer) {
    // In these cases, `answer` is never called, and the game assumes that the player won't pay soon.
    if (!IAdNetwork::instance || !provider.IsInitialized() || isLoading) return;
    const int loadNumber = BeginLoad();
    IAdNetwork::instance->Load(
        type, unitId, MakeRequest(),
        OnMainThread([this, loadNumber, answer = std::move(answer)](const std::shared_ptr<IAd>& probed, const std::string&) {
            if (probed) probed->Destroy();
            const bool isStillWanted = EndLoad(loadNumber);   // false after the timeout
            if (!isStillWanted) return;
            answer(probed != nullptr);
            Load();   // continues with ads that the player sees, because only one ad can be loaded at a time
        }));
}

void AdLoader::DropAd() {
    // Load another ad at once, because the one that is being loaded will be ignored.
    if (std::exchange(isLoading, false)) nextLoadAt = Clock::GetRealtime();
    if (const auto dropped = std::exchange(ad, nullptr)) dropped->Destroy();
}

// Called when the game needs an ad. Returns a request for the ads service, which describes the game, the device and the player.
IAdNetwork::Request AdLoader::MakeRequest() const {
    const auto player = DataFramework::Get<UserDataBehaviour>();
    IAdNetwork::Request request;
    request.extras["appVersion"] = Engine::Platform::GetAppVersion();
    request.extras["device"] = Engine::Platform::GetDeviceModel();
    request.extras["maxUnlockedLevel"] = std::to_string(player->GetProgress().GetCurrentLevelNumber());
    const bool isPersonalized = DataFramework::Get<CmpUtils>()->AllowsPersonalizedAds();   // the player decides this
    if (!isPersonalized) request.extras["npa"] = "1";   // "non-personalized ads"
    request.bidding = DescribeForBidding(type);         // for a service in which advertisers bid for the ad
    return request;
}

// --- Reports for analytics

// Describes for analytics the current ad, or the ad that is being loaded. To find an ad, the game asks several ad units one after
// another, which is called a waterfall. The flow index is the position of the ad's unit in it.
AnalyticsAdData AdLoader::MakeRecord() const {
    AnalyticsAdData record;
    record.SetNetwork("AdMob").SetType(Engine::ToName(type)).SetFlowIndex(origin.flowIndex);
    record.SetGUID(origin.adGuid).SetWaterfallGUID(origin.waterfallGuid);
    if (type != AdType::Banner) record.SetUnitId(origin.unitId);   // analytics expects none for banners
    if (const std::string placement = GetPlacement(); !placement.empty()) record.SetPlacement(placement);
    if (ad) record.SetResponseInfo(ad->GetResponseInfo());
    return record;
}

// Reports how much money an ad has brought. `record` describes the ad.
void AdLoader::ReportRevenue(AnalyticsAdData record, const AdValue& value) const {
    record.SetAdValue(value);
    Fire(&AnalyticsHub::FireAdPaid, std::move(record));
}

void AdLoader::Fire(FireRecord fire, AnalyticsAdData record) const {
    if (const auto analytics = DataFramework::Find<AnalyticsHub>()) {
        ((*analytics).*fire)(std::move(record), AnalyticsFireMode::Instant);
    }
}

// Writes what happens to the ads into the log of development builds, and to a page for testers.
void AdLoader::Log(const std::string& event, const std::string& details) {
    if (!Engine::Platform::IsDevelopmentBuild()) return;
    const std::string message = fmt::format("AdMob :: {} - {}: {}{}{} at {}", Engine::ToName(type), event, origin.unitId,
                                            details.empty() ? "" : " with message ", details, Clock::GetFrame());
    Engine::Log::Info("{}", message);
    OnMessage(message);
}

}  // namespace Corvex::Ads::AdMob
