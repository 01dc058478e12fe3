#include "services/partners/AdNetwork.h"

#include <algorithm>

#include "engine/core/Barrier.h"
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
    FullScreenAd(AdNetwork::Product product, bool isRewarded, std::function<bool()> mayOpen, std::function<void()> countAd)
        : product(std::move(product)), isRewarded(isRewarded), mayOpen(std::move(mayOpen)), countAd(std::move(countAd)) {}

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
    // Shows the ad, and tells the game when it opens and closes. Some ads have a reward for players who watch them long enough.
    void Open() {
        const auto self = shared_from_this();   // lives as long as the screen, which keeps the callbacks
        if (AdTroubles::Get().failsToShow || !mayOpen()) return TellGame([self] { self->failedToShow("nothing to show"); });
        AdScreen& screen = PartnerScreen::Open<AdScreen>("AdScreen");
        screen.opened = [self] { TellGame(self->opened); };
        screen.earned = [self] { self->GiveReward(); };   // never called by ads without a reward
        screen.closed = [self] {
            const bool isReported = !AdTroubles::Get().vanishes;   // testers can simulate ads that end without a report
            if (isReported) TellGame(self->closed);
        };
        screen.Play(product, isRewarded);
        countAd();   // the player may only see a certain number of ads per hour
    }

    // Called when the player has watched an ad for long enough to earn its reward. Tells the game to give them the reward, and how
    // much money this ad has brought.
    void GiveReward() {
        constexpr std::int64_t revenue = 2500;   // in millionths of a dollar
        if (AdTroubles::Get().vanishes) return;   // simulates ads that end without a report
        PartnerClock::CallLater(AdTroubles::Get().rewardDelay, [self = shared_from_this()] {
            TellGame(self->rewarded);
            TellGame([self] { self->paid({.value = revenue, .currencyCode = "USD"}); });
        });
    }

    // Real ad networks call the game on a thread of their own, so this does the same.
    static void TellGame(const std::function<void()>& callback) { PartnerClock::CallOnOtherThreadAndWait(callback); }

    const AdNetwork::Product product;
    const bool isRewarded;
    const std::function<bool()> mayOpen;
    const std::function<void()> countAd;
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
    Engine::Guard([this] { latestAds = ReadState<std::vector<std::int64_t>>(path); }, "while reading the times of ads");
}

// Simulates the start of the ads service, which gets its ads from several networks. After a moment, it tells the game which of them
// are ready. Here, there is only one, with the name "within".
void AdNetwork::Initialize(std::function<void(const std::map<std::string, Adapter>& adapters)> completed) {
    if (AdTroubles::Get().neverStarts) return;   // testers can simulate that the service never answers
    PartnerClock::CallLater(0.1, [completed = std::move(completed)] {
        const std::map<std::string, Adapter> adapters = {{"within", {.isReady = true}}};
        // Real ad networks call the game on a thread of their own. Here, the main thread waits until the game has handled the call,
        // so that both threads never work at the same time.
        PartnerClock::CallOnOtherThreadAndWait([&] { completed(adapters); });
    });
}

// Simulates how an ad network looks for an ad for the player. After a moment, passes the ad to `loaded`, or an error if there is
// none. An "ad unit" is a source of ads. If one has no ad, the game asks another one.
void AdNetwork::Load(AdType type, const std::string& adUnitId, const Request& request, Loaded loaded) {
    // Testers can look at the latest requests, and at the facts about the player that they contain.
    extrasOfLatestRequest = request.extras;
    const std::string call = fmt::format("{} {}", Engine::ToName(type), adUnitId);
    Note(call + ": requested");
    const AdTroubles& troubles = AdTroubles::Get();
    if (troubles.neverLoads) return;
    PartnerClock::CallLater(troubles.loadSeconds, [this, type, adUnitId, call, loaded = std::move(loaded)] {
        const std::string error = FindProblem(adUnitId);
        const auto ad = error.empty() ? MakeAd(type, IsLimited(adUnitId)) : nullptr;
        Note(call + ": " + (ad ? "loaded" : error));
        // Real ad networks call the game on a thread of their own.
        PartnerClock::CallOnOtherThreadAndWait([&] { loaded(ad, error); });
    });
}

// Returns why a source of ads (an "ad unit") has no ad for the player now, in the words of an ad network. Returns an empty text if
// it has one.
std::string AdNetwork::FindProblem(const std::string& adUnitId) {
    if (!Engine::Platform::IsNetworkReachable()) return "no network";
    const bool isSimulated = AdTroubles::Get().emptyUnits.contains(adUnitId);
    if (isSimulated || offer.products.empty()) return "no fill";
    if (IsLimited(adUnitId) && !IsWithinFrequencyCap()) return "frequency cap";   // the player has seen too many ads
    return "";
}

// Returns true if the player may only see a certain number of these ads per hour.
bool AdNetwork::IsLimited(const std::string& adUnitId) const {
    return std::ranges::count(offer.frequencyCap.adUnitIds, adUnitId) > 0;
}

// Makes an ad for the next product. If `isLimited` is set, the ad only opens if the player hasn't seen too many ads in the last
// hour (the "frequency cap").
std::shared_ptr<IAd> AdNetwork::MakeAd(AdType type, bool isLimited) {
    const Product& product = offer.products[productCount++ % offer.products.size()];
    if (type == AdType::Banner) return std::make_shared<Banner>(product);
    // The game loads ads in advance, so check this again when the ad opens.
    const auto mayOpen = [this, isLimited] { return !isLimited || IsWithinFrequencyCap(); };
    return std::make_shared<FullScreenAd>(product, type == AdType::RewardedVideo, mayOpen, [this] { CountFullScreenAd(); });
}

// Returns true if the player may see another interstitial: not too many in the last hour, and not too soon after the last one.
bool AdNetwork::IsWithinFrequencyCap() {
    const std::int64_t now = Engine::Clock::GetUnixMilliseconds();
    std::erase_if(latestAds, [&](std::int64_t at) { return at <= now - hour; });
    const FrequencyCap& cap = offer.frequencyCap;
    if (latestAds.empty()) return cap.perHour > 0;
    const bool isPauseOver = now >= latestAds.back() + cap.minutesBetween * minute;
    return std::ssize(latestAds) < cap.perHour && isPauseOver;
}

// Saves the time of an ad for the next start. Some phones close the game whenever the player looks at another app. Without this,
// they could then see an ad after each level.
void AdNetwork::CountFullScreenAd() {
    latestAds.push_back(Engine::Clock::GetUnixMilliseconds());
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
