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

}  // namespace

// --- Loading ads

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
    return GetAdsConfiguration().GetAdId(AdNetworkType::AdMob, type, flowIndex);
}

void AdLoader::Load() {
    if (!CanLoad()) {
        nextLoadAt = Clock::GetRealtime() + secondsBetweenChecks;
        return;
    }
    nextLoadAt.reset();
    origin = {.unitId = GetUnitId(),
              .adGuid = Engine::Random::MakeGuid(),
              .waterfallGuid = flowIndex == 0 ? Engine::Random::MakeGuid() : origin.waterfallGuid,
              .flowIndex = flowIndex};
    if (type == AdType::Banner) Fire(&AnalyticsHub::FireAdLoading, MakeRecord());
    IAdNetwork::instance->Load(
        type, origin.unitId, MakeRequest(),
        OnMainThread([this, load = Begin()](const std::shared_ptr<IAd>& loaded, const std::string& error) {
            if (!EndLoad(load)) {
                if (loaded) loaded->Destroy();   // the ad has arrived after the timeout
            } else if (loaded) {
                Take(loaded);
            } else {
                OnFailed(error);
            }
        }));
}

void AdLoader::Take(const std::shared_ptr<IAd>& loaded) {
    ad = loaded;
    Log("Loaded");
    if (type != AdType::Banner) Fire(&AnalyticsHub::FireAdLoading, MakeRecord());
    Fire(&AnalyticsHub::FireAdLoaded, MakeRecord());
    flowIndex = failedCount = 0;
    ad->paid = OnMainThread([this](const AdValue& value) {
        AnalyticsAdData record = MakeRecord();
        record.SetAdValue(value);
        Fire(&AnalyticsHub::FireAdPaid, std::move(record));
    });
    OnLoaded();
}

int AdLoader::Begin() {
    isLoading = true;
    loadEndsAt = Clock::GetRealtime() + loadTimeout;
    return ++latestLoad;
}

bool AdLoader::EndLoad(int load) { return load == latestLoad && std::exchange(isLoading, false); }

void AdLoader::OnFailed(const std::string& error) {
    Log("FailedToLoad", error);
    AnalyticsAdData record = MakeRecord();
    record.SetMessage(error);
    Fire(&AnalyticsHub::FireAdFailedToLoad, std::move(record));
    if (currentTestAdGroup) return;   // if a tester has chosen an ad unit, don't try any others

    const int count = static_cast<int>(GetAdsConfiguration().GetAdIds(AdNetworkType::AdMob, type).size());
    flowIndex = count > 0 ? (flowIndex + 1) % count : 0;
    if (flowIndex != 0) return Load();
    nextLoadAt = Clock::GetRealtime() + std::min(failedCount, maxPauseFactor) * pause;
    ++failedCount;
}

void AdLoader::Probe(const std::string& unit, std::function<void(bool hasAd)> answer) {
    if (!IAdNetwork::instance || !provider.IsInitialized() || isLoading) return;
    IAdNetwork::instance->Load(
        type, unit, MakeRequest(),
        OnMainThread([this, load = Begin(), answer = std::move(answer)](const std::shared_ptr<IAd>& probed,
                                                                        const std::string&) {
            if (probed) probed->Destroy();
            if (!EndLoad(load)) return;
            answer(probed != nullptr);
            Load();
        }));
}

void AdLoader::DropAd() {
    // Load another ad at once, because the one that is being loaded will be ignored.
    if (std::exchange(isLoading, false)) nextLoadAt = Clock::GetRealtime();
    if (const auto dropped = std::exchange(ad, nullptr)) dropped->Destroy();
}

IAdNetwork::Request AdLoader::MakeRequest() const {
    const auto player = DataFramework::Get<UserDataBehaviour>();
    IAdNetwork::Request request{.extras = {{"appVersion", Engine::Platform::GetAppVersion()},
                                           {"device", Engine::Platform::GetDeviceModel()},
                                           {"maxUnlockedLevel", std::to_string(player->GetProgress().GetCurrentLevelNumber())}},
                                .bidding = {}};
    if (!DataFramework::Get<CmpUtils>()->AllowsPersonalizedAds()) request.extras["npa"] = "1";

    const std::string slot = AdsConfiguration::GetAmazonAdUUID(type);
    if (AdsConfiguration::GetAmazonAppId().empty() || slot.empty()) return request;
    request.bidding["slot"] = slot;
    if (type != AdType::RewardedVideo) request.bidding["us_privacy"] = "1YNN";
    if (type != AdType::Banner) request.bidding["aps_privacy"] = "1N--";
    return request;
}

// --- Reports for analytics

AnalyticsAdData AdLoader::MakeRecord() const {
    AnalyticsAdData record;
    record.SetNetwork("AdMob").SetType(Engine::ToName(type)).SetFlowIndex(origin.flowIndex);
    record.SetGUID(origin.adGuid).SetWaterfallGUID(origin.waterfallGuid);
    if (type != AdType::Banner) record.SetUnitId(origin.unitId);
    if (const std::string placement = GetPlacement(); !placement.empty()) record.SetPlacement(placement);
    if (ad) record.SetResponseInfo(ad->GetResponseInfo());
    return record;
}

void AdLoader::Fire(FireRecord fire, AnalyticsAdData record) const {
    if (const auto analytics = DataFramework::Find<AnalyticsHub>()) {
        ((*analytics).*fire)(std::move(record), AnalyticsFireMode::Instant);
    }
}

void AdLoader::Log(const std::string& event, const std::string& details) {
    if (!Engine::Platform::IsDevelopmentBuild()) return;
    const std::string message = fmt::format("AdMob :: {} - {}: {}{}{} at {}", Engine::ToName(type), event, origin.unitId,
                                            details.empty() ? "" : " with message ", details, Clock::GetFrame());
    Engine::Log::Info("{}", message);
    OnMessage(message);
}

}  // namespace Corvex::Ads::AdMob
