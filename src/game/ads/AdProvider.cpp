#include "game/ads/AdProvider.h"

#include "engine/core/Barrier.h"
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
    banner->Step();
    interstitial->Step();
    rewarded->Step();
}

// --- Starting the ads service

// Starts the service from which the game gets its ads. In some countries, the game must first ask the player what this service may
// do with their data. They can take as much time for the answer as they want.
Engine::Routine AdProvider::StartWithConsent() {
    const auto cmp = DataFramework::Get<CmpUtils>();   // asks the player if necessary
    const auto canStart = std::make_shared<bool>(false);
    const auto onSettled = [canStart] { *canStart = true; };
    const auto consented = cmp->onCmpConsent.Add(*this, onSettled);       // the player has answered, or needn't be asked
    const auto failed = cmp->onCmpInitializeFail.Add(*this, onSettled);   // the player can't be asked now
    cmp->Initialize(/*showPopups=*/true);
    co_await Engine::Until{[canStart] { return *canStart; }};
    cmp->onCmpConsent.Remove(consented);
    cmp->onCmpInitializeFail.Remove(failed);
    StartService();
}

// Asks the ads service to start. It answers later, and then OnInitialized() loads the first ads.
void AdProvider::StartService() {
    if (!IAdNetwork::instance) return;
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

// Called when the ads service has started. From now on, the game can load and show ads.
void AdProvider::OnInitialized() {
    if (IsDestroyed()) return;
    const std::string biddingAppId = AdsConfiguration::GetAmazonAppId();   // for a service in which advertisers bid for each ad
    if (!biddingAppId.empty()) {
        IAdNetwork::instance->InitializeBidding(biddingAppId, AdsConfiguration::EnableAmazonTesting());
    }
    initialized = true;
    // Loads the first ads after a few seconds, because the game has enough other things to load at the start.
    banner->ScheduleLoad();
    interstitial->ScheduleLoad();
    rewarded->ScheduleLoad();
    GetPlayer().GetSettings().IsPayerChanged().Add(*this, [this](Setting<>&) { OnPayerChanged(); });

    WatchConsent();
    SendConsent();   // the player may have changed it since the ads service was started

    // Players who will probably pay for something soon see fewer ads. This guesses whether the player is one of them. The
    // configuration decides how, so a new configuration needs a new guess.
    UpdateSmartAds();
    DataFramework::Get<GameConfigLoader>()->getConfigurationEnded.Add(this, &AdProvider::UpdateSmartAds);
}

// Called when the player has become a payer, because they have bought something in the game. Most payers only see videos that they
// ask for, so all other ads are thrown away. If the configuration brings them back for this player, the game loads new ones.
void AdProvider::OnPayerChanged() {
    if (!GetPlayer().GetSettings().GetIsPayer()) return;
    banner->DestroyLoadedAds();
    interstitial->DestroyLoadedAds();
}

// Lets SendConsent() run whenever there may be a change in what ads may know about the player.
void AdProvider::WatchConsent() {
    GetPlayer().GetSettings().ShowPersonalizedAdsChanged().Add(*this, [this](Setting<>&) { SendConsent(); });
    const auto cmp = DataFramework::Get<CmpUtils>();
    cmp->onCmpInitializeSuccess.Add(this, &AdProvider::SendConsent);   // now the game knows whether the law requires consent
    cmp->onCmpConsent.Add(this, &AdProvider::SendConsent);
    ComplianceService::GetService().onComplianceStateChanged.Add(*this, [this](auto&&) { SendConsent(); });
    CcpaService::GetService().ccpaStateChange.Add(*this, [this](bool) { SendConsent(); });
}

// Returns what the ad networks may do with the player's data.
AdProvider::ConsentChoices AdProvider::GetConsentChoices() {
    const bool hasAcceptedTerms = GetPlayer().GetSettings().GetShowPersonalizedAds();   // PopupTerms sets this
    const bool allowsPersonalizedAds = hasAcceptedTerms && DataFramework::Get<CmpUtils>()->AllowsPersonalizedAds();
    // The player can forbid this in the settings. Independent of that, a law of California (CCPA) can forbid it.
    const bool allowsDataSharing = ComplianceService::GetService().GetState().IsPermitted(ComplianceOption::DataSharing) &&
                                   CcpaService::GetService().AllowsDataSharing();
    return {.allowsPersonalizedAds = allowsPersonalizedAds, .allowsDataSharing = allowsDataSharing};
}

// Tells the ad networks what they may do with the player's data, if that has changed.
void AdProvider::SendConsent() {
    const ConsentChoices choices = GetConsentChoices();
    const std::optional<ConsentChoices> oldChoices = std::exchange(sentChoices, choices);
    if (oldChoices == choices) return;
    SendPrivacyFlags(choices);

    if (!initialized || !oldChoices) return;   // no ads have been loaded yet
    const bool hasWithdrawnPermission = (oldChoices->allowsPersonalizedAds && !choices.allowsPersonalizedAds) ||
                                        (oldChoices->allowsDataSharing && !choices.allowsDataSharing);
    if (!hasWithdrawnPermission) return;
    // The loaded ads may have been chosen with data that is no longer allowed. So replace them.
    const auto replaceLoadedAd = [](auto& ads) {
        ads.DestroyLoadedAds();
        ads.LoadAd();
    };
    replaceLoadedAd(*banner);
    replaceLoadedAd(*interstitial);
    replaceLoadedAd(*rewarded);
}

// Tells the ad networks what they may do with the player's data. They all have different names for the same permissions. Some even
// expect the opposite: "do not sell" is true if the data must not be shared.
void AdProvider::SendPrivacyFlags(const ConsentChoices& choices) {
    for (const auto& [adapter, name, meaning] : privacyFlags) {
        bool isSet = false;
        switch (meaning) {
            case FlagMeaning::Consent: isSet = choices.allowsPersonalizedAds; break;
            case FlagMeaning::Sharing: isSet = choices.allowsDataSharing; break;
            case FlagMeaning::NoSharing: isSet = !choices.allowsDataSharing; break;
        }
        IAdNetwork::instance->SetPrivacy(adapter, name, isSet ? "true" : "false");
    }
}

// --- SmartAd: finding players who may pay soon

// Guesses whether the player will pay for something in the game soon. If so, they only see ads that they ask for. The guess needs a
// "smart ad": the ads service is asked for a special ad, which is never shown. It has none for players who are likely to pay.
void AdProvider::UpdateSmartAds() {
    const SmartAd* smartAd = GetSmartAd();   // null if the configuration has none for players like this one
    const std::optional<std::string> newId = smartAd ? std::optional(smartAd->id) : std::nullopt;
    const bool hasChanged = newId != smartAdId;
    if (!initialized || !hasChanged) return;
    // The game doesn't ask again for the same smart ad, even if LoadSmartAd() skips the request because another ad is loading.
    smartAdId = newId;
    isPotentialPayer = false;   // until the ads service has answered
    if (!smartAd) return;
    interstitial->LoadSmartAd(smartAd->adUnitIdInterstitial, [this](bool hasAd) { isPotentialPayer = !hasAd; });
}

}  // namespace Corvex::Ads::AdMob
