#include "services/partners/AdNetwork.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/core/JsonRecord.h"
#include "engine/core/Random.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/Screen.h"
#include "engine/platform/Files.h"
#include "engine/platform/Platform.h"
#include "engine/platform/Resources.h"
#include "game/ads/network/AdTroubles.h"
#include "services/Durations.h"
#include "services/SealedFile.h"
#include "services/partners/AdScreen.h"
#include "services/partners/ConsentPlatform.h"
#include "services/partners/PartnerClock.h"

namespace Services {

using Corvex::AdTroubles;
using Corvex::AdType;
using Corvex::Ads::IAd;

namespace {

class ResponseInfo : public Corvex::AnalyticsDataDispatching::IAdResponseInfo {
public:
    std::string GetMediationAdapterClassName() const override { return "Services.AdNetwork"; }
    std::string GetResponseId() const override { return id; }

private:
    const std::string id = Engine::Random::MakeGuid();
};

class FullScreenAd : public IAd, public std::enable_shared_from_this<FullScreenAd> {
public:
    FullScreenAd(AdNetwork::Product product, bool isRewarded, std::function<bool()> mayOpen, std::function<void()> seen)
        : product(std::move(product)), isRewarded(isRewarded), mayOpen(std::move(mayOpen)), seen(std::move(seen)) {}

    void Show() override {
        const AdTroubles& troubles = AdTroubles::Get();
        if (troubles.neverOpens) return;
        PartnerClock::CallLater(troubles.openSeconds, [self = shared_from_this()] { self->Open(); });
    }
    void Hide() override {}
    void Destroy() override {}   // an open ad stays until the player closes it
    Engine::Vector2 GetSize() const override { return Engine::Screen::GetSize(); }
    std::shared_ptr<const Corvex::AnalyticsDataDispatching::IAdResponseInfo> GetResponseInfo() const override {
        return info;
    }

private:
    // Opens the ad's screen, and reports to the game what happens there. Reports come from another thread, as with real ad
    // networks.
    void Open() {
        constexpr std::int64_t revenue = 2500;   // in millionths of a dollar
        if (AdTroubles::Get().failsToShow || !mayOpen()) {
            return PartnerClock::CallOnOtherThreadAndWait([self = shared_from_this()] { self->failedToShow("nothing to show"); });
        }
        AdScreen& screen = PartnerScreen::Open<AdScreen>("AdScreen");
        screen.opened = [self = shared_from_this()] { PartnerClock::CallOnOtherThreadAndWait(self->opened); };
        screen.earned = [self = shared_from_this()] {
            if (AdTroubles::Get().vanishes) return;   // simulates ads that end without a report
            PartnerClock::CallLater(AdTroubles::Get().rewardDelay, [self] {
                PartnerClock::CallOnOtherThreadAndWait(self->rewarded);
                PartnerClock::CallOnOtherThreadAndWait([self] { self->paid({.value = revenue, .currencyCode = "USD"}); });
            });
        };
        screen.closed = [self = shared_from_this()] {
            if (!AdTroubles::Get().vanishes) PartnerClock::CallOnOtherThreadAndWait(self->closed);
        };
        screen.Play(product, isRewarded);
        seen();   // counts for the frequency cap
    }

    const AdNetwork::Product product;
    const bool isRewarded;
    const std::function<bool()> mayOpen;
    const std::function<void()> seen;
    const std::shared_ptr<ResponseInfo> info = std::make_shared<ResponseInfo>();
};

class Banner : public IAd {
public:
    explicit Banner(const AdNetwork::Product& product) : strip(Engine::SceneObject::Instantiate("AdBanner")) {
        strip->KeepAcrossScenes();
        strip->GetComponent<AdBanner>()->Show(product);
        strip->SetActive(false);
    }
    ~Banner() override { Banner::Destroy(); }

    void Show() override { strip->SetActive(true); }
    void Hide() override { strip->SetActive(false); }
    void Destroy() override {
        if (strip) strip->Destroy();
    }
    Engine::Vector2 GetSize() const override {
        return {Engine::Screen::GetSize().x, AdBanner::height * Engine::Canvas::GetScaleFactor()};
    }
    std::shared_ptr<const Corvex::AnalyticsDataDispatching::IAdResponseInfo> GetResponseInfo() const override {
        return info;
    }

private:
    Engine::Handle<Engine::SceneObject> strip;
    const std::shared_ptr<ResponseInfo> info = std::make_shared<ResponseInfo>();
};

}  // namespace

AdNetwork::AdNetwork() : path(Engine::Files::GetDataFolder() / "ads.json") {
    const std::string text = Engine::Resources::ReadText("partners/ads.json").value_or("{}");
    offer = Engine::FromJson<Offer>(Engine::Json::parse(text));
    latestAds = ReadState<std::vector<std::int64_t>>(path);
}

// Simulates the start of an ad network: after a moment, it reports to the game that it is ready. Real networks have an adapter for
// each partner, but this one only has itself, under the name "within".
void AdNetwork::Initialize(std::function<void(const std::map<std::string, Adapter>& adapters)> completed) {
    if (AdTroubles::Get().neverStarts) return;
    PartnerClock::CallLater(0.1, [completed = std::move(completed)] {
        const std::map<std::string, Adapter> adapters = {{"within", {.isReady = true}}};
        // Real networks also call the game on a thread of their own.
        PartnerClock::CallOnOtherThreadAndWait([&] { completed(adapters); });
    });
}

// Simulates how an ad network loads an ad, and passes the ad to `loaded`. If that fails, passes an error instead, for example
// because the player has just seen an ad.
void AdNetwork::Load(AdType type, const std::string& adUnitId, const Request& request, Loaded loaded) {
    extrasOfLatestRequest = request.extras;
    // Without the player's consent, the network only keeps "npa", which forbids personalized ads.
    if (!ConsentPlatform::FindConsent("ads").value_or(false)) {
        std::erase_if(extrasOfLatestRequest, [](const auto& extra) { return extra.first != "npa"; });
    }
    const std::string call = fmt::format("{} {}", Engine::ToName(type), adUnitId);
    Note(call + ": requested");
    const AdTroubles& troubles = AdTroubles::Get();
    if (troubles.neverLoads) return;
    PartnerClock::CallLater(troubles.loadSeconds, [this, type, adUnitId, call, loaded = std::move(loaded)] {
        std::string error;
        const bool isLimited = std::ranges::count(offer.frequencyCap.adUnitIds, adUnitId) > 0;
        if (!Engine::Platform::IsNetworkReachable()) {
            error = "no network";
        } else if (AdTroubles::Get().emptyUnits.contains(adUnitId) || offer.products.empty()) {
            error = "no fill";
        } else if (isLimited && !IsWithinFrequencyCap()) {
            error = "frequency cap";
        }
        const auto ad = error.empty() ? MakeAd(type, isLimited) : nullptr;
        Note(call + ": " + (ad ? "loaded" : error));
        // Real networks also call the game on a thread of their own.
        PartnerClock::CallOnOtherThreadAndWait([&] { loaded(ad, error); });
    });
}

// Makes an ad for the next product. If `isLimited` is set, the ad only opens within the frequency cap.
std::shared_ptr<IAd> AdNetwork::MakeAd(AdType type, bool isLimited) {
    const Product& product = offer.products[productCount++ % offer.products.size()];
    if (type == AdType::Banner) return std::make_shared<Banner>(product);
    // Check the frequency cap again when the ad opens, which may be long after it was loaded.
    const auto mayOpen = [this, isLimited] { return !isLimited || IsWithinFrequencyCap(); };
    return std::make_shared<FullScreenAd>(product, type == AdType::RewardedVideo, mayOpen, [this] { CountFullScreenAd(); });
}

// Returns true if the player may see another interstitial: not too many in the last hour, and not too soon after the last one.
bool AdNetwork::IsWithinFrequencyCap() {
    const std::int64_t now = Engine::Clock::GetUnixMilliseconds();
    // Times in the future were saved before the clock was set back.
    std::erase_if(latestAds, [&](std::int64_t at) { return at > now || at <= now - hour; });
    const FrequencyCap& cap = offer.frequencyCap;
    if (latestAds.empty()) return cap.perHour > 0;
    const bool isPauseOver = now >= latestAds.back() + cap.minutesBetween * minute;
    return std::ssize(latestAds) < cap.perHour && isPauseOver;
}

void AdNetwork::CountFullScreenAd() {
    latestAds.push_back(Engine::Clock::GetUnixMilliseconds());
    if (std::ssize(latestAds) > offer.frequencyCap.perHour) latestAds.erase(latestAds.begin());   // older ones don't matter
    SaveState(path, Engine::ToJson(latestAds).dump());
}

void AdNetwork::Note(std::string call) {
    constexpr std::size_t maxCalls = 12;
    latestCalls.push_back(std::move(call));
    if (latestCalls.size() > maxCalls) latestCalls.pop_front();
}

// Lists the game's latest calls, what it has said about the player's privacy, and what its latest request for an ad has said in
// addition. Testers see this text.
std::string AdNetwork::DescribeLatestCalls() const {
    std::string text;
    for (const std::string& call : latestCalls) text += call + '\n';
    for (const auto& [flag, value] : privacy) text += fmt::format("{}: {}\n", flag, value);
    for (const auto& [name, value] : extrasOfLatestRequest) text += fmt::format("{} = {}\n", name, value);
    return text;
}

}  // namespace Services
