#include "game/ads/AdProvider.h"

#include "engine/core/Barrier.h"
#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"
#include "game/ads/BannerAdIntegration.h"
#include "game/ads/InterstitialAdIntegration.h"
#include "game/ads/RewardedAdIntegration.h"
#include "game/ads/consent/CmpUtils.h"
#include "game/backend/GameConfigLoader.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/logging/Logger.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"
#include "sdk/ccpa/CcpaService.h"
#include "sdk/compliance/ComplianceService.h"

namespace Corvex::Ads::AdMob {

using Vantor::CcpaSdk::CcpaService;
using Vantor::ComplianceSdk::ComplianceOption;
using Vantor::ComplianceSdk::ComplianceService;

REGISTER_COMPONENT(AdProvider)

namespace {

const SmartAd* GetSmartAd() { return GetConfiguration().GetSmartAd(); }

// The privacy flags that each ad network expects.
enum class FlagMeaning { Consent, Sharing, NoSharing };
struct PrivacyFlag {
    const char *adapter, *name;
    FlagMeaning meaning;
};
constexpr PrivacyFlag privacyFlags[] = {
    {"ironSource", "consent", FlagMeaning::Consent},
    {"ironSource", "do_not_sell", FlagMeaning::NoSharing},
    {"metadata", "privacy.consent", FlagMeaning::Sharing},
    {"metadata", "gdpr.consent", FlagMeaning::Consent},
    {"Liftoff Monetize", "ccpa", FlagMeaning::Consent},
    {"Liftoff Monetize", "gdpr 1.0", FlagMeaning::Consent},
    {"AppLovin", "has_user_consent", FlagMeaning::Consent},
    {"AppLovin", "do_not_sell", FlagMeaning::NoSharing},
};

}  // namespace

AdProvider::AdProvider() = default;
AdProvider::~AdProvider() = default;

IBannerAdIntegration& AdProvider::GetBanner() const { return *banner; }
IInterstitialAdIntegration& AdProvider::GetInterstitial() const { return *interstitial; }
IRewardedAdIntegration& AdProvider::GetRewarded() const { return *rewarded; }

bool AdProvider::IsShowingFullscreenAd() const { return interstitial->IsShowingAd() || rewarded->IsShowingAd(); }
bool AdProvider::MayDisturbPlayer() const {
    return !GetPlayer().GetSettings().GetIsPayer() || GetPlayer().GetSettings().SeesAdsAgain();
}

void AdProvider::OnCreate() {
    banner = std::make_shared<BannerAdIntegration>(*this);
    interstitial = std::make_shared<InterstitialAdIntegration>(*this);
    rewarded = std::make_shared<RewardedAdIntegration>(*this);
    const auto update = [this](bool) { showingFullscreenAdChanged(IsShowingFullscreenAd()); };   // one event for both types
    interstitial->showingAdChanged.Add(update);
    rewarded->showingAdChanged.Add(update);
}

void AdProvider::OnUpdate() {
    const bool hasTriedToStart = nextStartAt > 0;
    if (hasTriedToStart) StartServiceIfDue();   // tries again if the ads service hasn't answered for a minute
    banner->Step();
    interstitial->Step();
    rewarded->Step();
}

// --- Starting the ads service

// Starts the ads service as soon as the player has answered the question for their consent, or the consent platform has failed.
// There is no timeout, because the player may take some time to decide.
Engine::Routine AdProvider::StartWithConsent() {
    const auto cmp = DataFramework::Get<CmpUtils>();
    const auto isSettled = std::make_shared<bool>(false);
    const auto settle = [isSettled] { *isSettled = true; };
    const auto consented = cmp->onCmpConsent.Add(*this, settle);
    const auto failed = cmp->onCmpInitializeFail.Add(*this, settle);
    cmp->Initialize(/*showPopups=*/true);
    co_await Engine::Until{[isSettled] { return *isSettled; }};
    cmp->onCmpConsent.Remove(consented);
    cmp->onCmpInitializeFail.Remove(failed);
    StartServiceIfDue();
}

// Asks the ads service to start. It answers later, and then OnInitialized() loads the first ads. OnUpdate() calls this function
// each frame, so it does nothing until the next try is due.
void AdProvider::StartServiceIfDue() {
    constexpr double retryDelay = 60;   // in seconds
    const double now = Engine::Clock::GetRealtime();
    if (initialized || !IAdNetwork::instance || now < nextStartAt) return;
    nextStartAt = now + retryDelay;
    SendConsent();
    Engine::Guard([] { IAdNetwork::instance->InitializeAudienceNetwork(); }, "while starting the Audience Network");
    IAdNetwork::instance->Initialize([self = Hold(this)](const std::map<std::string, IAdNetwork::Adapter>& adapters) {
        MainThreadDispatcher::Enqueue([self, adapters] {
            for (const auto& [name, adapter] : adapters) {
                if (adapter.isReady) continue;
                Logger::Log(Logger::LogCode::AdMobAdapterInitializationError, name, adapter.description);
            }
            self->OnInitialized();
        });
    });
}

// Called when the ads service has started. Prepares the first ads, and watches everything that decides which ads the player may
// see.
void AdProvider::OnInitialized() {
    if (IsDestroyed() || initialized) return;
    const std::string biddingAppId = AdsConfiguration::GetAmazonAppId();
    if (!biddingAppId.empty()) {
        IAdNetwork::instance->InitializeBidding(biddingAppId, AdsConfiguration::EnableAmazonTesting());
    }
    initialized = true;
    // Doesn't load the ads at once, because the game has enough other things to load at the start.
    banner->ScheduleLoad();
    interstitial->ScheduleLoad();
    rewarded->ScheduleLoad();

    GetPlayer().GetSettings().IsPayerChanged().Add(*this, [this](Setting<>&) {
        if (!GetPlayer().GetSettings().GetIsPayer()) return;
        // Most payers only see videos that they ask for. If the configuration allows other ads for them, ShowAd() loads new ones.
        banner->DestroyLoadedAds();
        interstitial->DestroyLoadedAds();
    });
    GetPlayer().GetSettings().ShowPersonalizedAdsChanged().Add(*this, [this](Setting<>&) { SendConsent(); });
    const auto cmp = DataFramework::Get<CmpUtils>();
    cmp->onCmpInitializeSuccess.Add(this, &AdProvider::SendConsent);   // the consent platform may start after the ads service
    cmp->onCmpConsent.Add(this, &AdProvider::SendConsent);
    ComplianceService::GetService().onComplianceStateChanged.Add(*this, [this](auto&&) { SendConsent(); });
    CcpaService::GetService().ccpaStateChange.Add(*this, [this](bool) { SendConsent(); });
    SendConsent();   // the player's consent may have changed since the ads service was started

    // Smart ads are never shown. They only help to guess if the player will soon pay for something.
    UpdateSmartAds();
    DataFramework::Get<GameConfigLoader>()->getConfigurationEnded.Add(this, &AdProvider::UpdateSmartAds);
}

// Tells the ad networks how they may use the player's data, if that has changed. If the player has withdrawn a permission, all
// loaded ads are replaced, because they may be personalized.
void AdProvider::SendConsent() {
    // Personalized ads are chosen for the player's interests. Data sharing lets other companies have the player's data.
    const ConsentChoices choices = {
        .allowsPersonalizedAds =
            GetPlayer().GetSettings().GetShowPersonalizedAds() && DataFramework::Get<CmpUtils>()->AllowsPersonalizedAds(),
        .allowsDataSharing = ComplianceService::GetService().GetState().IsPermitted(ComplianceOption::DataSharing) &&
                             CcpaService::GetService().AllowsDataSharing()};
    const std::optional<ConsentChoices> oldChoices = std::exchange(sentChoices, choices);
    if (oldChoices == choices) return;
    for (const auto& [adapter, name, meaning] : privacyFlags) {
        bool isSet = false;
        switch (meaning) {
            case FlagMeaning::Consent: isSet = choices.allowsPersonalizedAds; break;
            case FlagMeaning::Sharing: isSet = choices.allowsDataSharing; break;
            case FlagMeaning::NoSharing: isSet = !choices.allowsDataSharing; break;
        }
        IAdNetwork::instance->SetPrivacy(adapter, name, isSet ? "true" : "false");
    }
    if (!initialized || !oldChoices) return;
    const bool hasWithdrawnPermission = (oldChoices->allowsPersonalizedAds && !choices.allowsPersonalizedAds) ||
                                        (oldChoices->allowsDataSharing && !choices.allowsDataSharing);
    if (!hasWithdrawnPermission) return;
    const auto renew = [](auto& ads) {
        ads.DestroyLoadedAds();
        ads.LoadAd();
    };
    renew(*banner);
    renew(*interstitial);
    renew(*rewarded);
}

// --- SmartAd: finding players who may pay soon

// A SmartAd is a special ad unit, which only serves to find out more about the player. If it has no ad for them, they are likely to
// pay for something soon. The game then spares them banners and interstitials. The configuration can have several SmartAds for
// different players, so this function checks again whenever another one applies to the player.
void AdProvider::UpdateSmartAds() {
    const SmartAd* smartAd = GetSmartAd();
    const std::optional<std::string> newId = smartAd ? std::optional(smartAd->id) : std::nullopt;
    if (!initialized || newId == smartAdId) return;
    smartAdId = newId;
    isPotentialPayer = false;   // until the new SmartAd has answered
    if (smartAd) interstitial->LoadSmartAd(smartAd->adUnitIdInterstitial, [this](bool hasAd) { isPotentialPayer = !hasAd; });
}

}  // namespace Corvex::Ads::AdMob
