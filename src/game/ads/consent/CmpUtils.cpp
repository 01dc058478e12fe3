#include "game/ads/consent/CmpUtils.h"

#include <algorithm>

#include "engine/core/JsonRecord.h"
#include "engine/core/Log.h"
#include "engine/platform/Preferences.h"
#include "engine/platform/Resources.h"
#include "engine/scene/ComponentTypes.h"
#include "game/ads/consent/ConsentSettings.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/AppRecords.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "sdk/compliance/ComplianceService.h"

namespace Corvex {

using Engine::Preferences;
using ServiceConsent = IConsentPlatform::ServiceConsent;
using UserInteraction = IConsentPlatform::UserInteraction;
using namespace Vantor::ComplianceSdk;

REGISTER_COMPONENT(CmpUtils)

namespace {

constexpr const char* consentKey = "CMP_CONSENT";
constexpr const char* confirmedKey = "CMP_CONSENT_CONFIRMED";

IConsentPlatform::BannerSettings GetLook() { return {.headerImageUrl = ConsentSettings::Get().bannerImageUrl}; }

// The consent platform has a list of apps for each region. Their first ID identifies the region.
std::string GetRegionId() {
    const auto apps = IConsentPlatform::instance->GetPublishedApps();
    return apps.empty() ? std::string() : apps.front().bundleId;
}

// Returns true if the player has allowed all services to use their data, at once or one by one.
bool AllowsAllServices(const IConsentPlatform::UserResponse& response) {
    const bool hasDecidedOneByOne = response.userInteraction == UserInteraction::Granular;
    if (hasDecidedOneByOne) return std::ranges::all_of(response.consents, &ServiceConsent::status);
    return response.userInteraction == UserInteraction::AcceptAll;
}

}  // namespace

const ConsentSettings& ConsentSettings::Get() {
    static const auto settings = Engine::FromJson<ConsentSettings>(Engine::Json::parse(
        Engine::Resources::ReadText("settings/consent.json").value_or("{}"), nullptr, true, /*ignore_comments=*/true));
    return settings;
}

bool CmpUtils::GetCmpConsent() { return Preferences::GetNumber(consentKey, 1) == 1; }
bool CmpUtils::GetCmpConsentConfirmed() { return Preferences::GetNumber(confirmedKey, 0) == 1; }

// Returns true if ads may be chosen with what is known about the player. In some regions, a law requires that they agree to that,
// so the game asks them there.
bool CmpUtils::AllowsPersonalizedAds() const {
    const auto permission = ComplianceService::GetService().GetPermission(PermissionName::BehavioralMarketingAdvertising);
    if (permission != PermissionValue::Permitted) return false;   // the player may be a child

    const bool hasAnswered = GetCmpConsentConfirmed();
    const bool hasAgreed = hasAnswered && GetCmpConsent();
    const bool hasRefused = hasAnswered && !GetCmpConsent();
    // A web service tells the region. If it can't be reached, the game still shows ads, and then only an earlier refusal counts.
    const bool isRegionKnown = initialized;
    if (!isRegionKnown) return !hasRefused;
    const bool isConsentRequired = isCmpRegion;
    if (!isConsentRequired) return true;   // even if the player has refused in another region
    return hasAgreed;
}

// --- Connecting to the consent platform

// When a new player starts to use the device, forgets the previous player's answers. The new player is then asked again.
void CmpUtils::OnStart() {
    GetPlayer().GetCloudSync().identityCleared.Add(*this, [] {
        if (IConsentPlatform::instance) IConsentPlatform::instance->ClearUserSession([] {}, [](const std::string&) {});
    });
}

// Some laws let players decide what ad networks may do with their data. Connects to a service that knows whether such a law applies
// to this player, and asks them if necessary. If the service doesn't answer in time, the game goes on without it.
void CmpUtils::Initialize(bool showPopups) {
    if (!IConsentPlatform::instance) return onCmpInitializeFail();
    const Settled isSettled = std::make_shared<bool>(false);   // becomes true after the answer, or after the timeout
    StartRoutine(FailAfterTimeout(isSettled));
    const auto onReady = [self = Hold(this), isSettled, showPopups](const IConsentPlatform::ReadyStatus& status) {
        const bool isLate = std::exchange(*isSettled, true);
        self->OnInitialized(status);
        if (showPopups && !isLate) self->AskIfNeeded();   // if it is late, the game asks at the next start
    };
    const auto onFailed = [self = Hold(this), isSettled](const std::string& error) {
        Engine::Log::Warning("The consent platform can't be reached: {}", error);
        const bool isLate = std::exchange(*isSettled, true);
        if (!isLate) self->onCmpInitializeFail();   // after the timeout, this event was already fired
    };
    IConsentPlatform::instance->Initialize(onReady, onFailed);
}

Engine::Routine CmpUtils::FailAfterTimeout(Settled isSettled) {
    co_await Engine::RealSeconds{answerTimeout};
    const bool hasAnswered = std::exchange(*isSettled, true);
    if (!hasAnswered) onCmpInitializeFail();
}

// Called when the game is connected to the consent platform. This service asks players what ad networks may do with their data, and
// remembers the answers. `status` has the earlier answers for this player, and tells whether the platform wants a new answer.
void CmpUtils::OnInitialized(const IConsentPlatform::ReadyStatus& status) {
    initialized = true;
    isCmpRegion = GetRegionId() == ConsentSettings::Get().consentRegionId;   // whether the law requires the player's consent
    // Essential services always count as accepted. If another service is accepted, too, there is an earlier answer. Saves that, so
    // that the game only asks again if the platform wants it.
    const auto isAcceptedByChoice = [](const ServiceConsent& service) { return service.status && !service.isEssential; };
    const bool hasEarlierAnswer = std::ranges::any_of(status.consents, isAcceptedByChoice);
    if (hasEarlierAnswer) Preferences::SetNumber(confirmedKey, 1);
    shouldShowConsent = status.shouldCollectConsent;
    if (!shouldShowConsent) {   // the earlier answers still apply
        consents = status.consents;
        onCmpConsent();
    }
    onCmpInitializeSuccess();
}

// Asks the player what ad networks may do with their data, if the law of their region requires that.
void CmpUtils::AskIfNeeded() {
    const bool hasAnswered = GetCmpConsentConfirmed();
    const bool isAnswerMissing = !hasAnswered || shouldShowConsent;   // the consent platform can ask for a new answer
    if (isCmpRegion && isAnswerMissing) {
        ShowFirstLayer();   // opens the question
    } else if (GetRegionId() == ConsentSettings::Get().noConsentRegionId) {
        ForgetAnswersAndAccept();   // there is no such law, but the player may have answered in another region before
    } else if (shouldShowConsent) {
        Engine::Log::Warning("The consent platform asks for consent in a region that the game doesn't know");
        onCmpInitializeFail();   // lets the ads start without an answer
    }
}

// Used in regions where ad networks may use the player's data without asking them. The consent platform is a service that remembers
// the player's answers, and it may have some from another region. So it must delete them first. If that fails, `onCmpInitializeFail`
// tells the game to go on without the platform.
void CmpUtils::ForgetAnswersAndAccept() {
    const auto onForgotten = [self = Hold(this)] { self->AcceptWithoutAsking(); };
    const auto onFailed = [self = Hold(this)](const std::string& error) {
        Engine::Log::Warning("Error clearing user CMP session: {}", error);
        self->onCmpInitializeFail();
    };
    IConsentPlatform::instance->ClearUserSession(onForgotten, onFailed);
}

// Gives consent on behalf of the player, in regions without a consent law. If the player has refused in another region,
// the game keeps that answer, because they may return there.
void CmpUtils::AcceptWithoutAsking() {
    IConsentPlatform::instance->AcceptAll();
    if (!GetCmpConsentConfirmed()) Preferences::SetNumber(consentKey, 1);
    onCmpConsent();
}

// --- The player's answer

void CmpUtils::ShowFirstLayer() {
    if (!initialized) return Initialize(/*showPopups=*/true);
    IConsentPlatform::instance->ShowFirstLayer(
        GetLook(), [self = Hold(this)](const auto& response) { self->OnUserResponse(response); });
}

void CmpUtils::ShowSecondLayer() {
    if (!initialized) return Initialize(/*showPopups=*/true);
    IConsentPlatform::instance->ShowSecondLayer(
        GetLook(), [self = Hold(this)](const auto& response) { self->OnUserResponse(response); });
}

// Called when the player was asked which services may use their data, for example to choose ads. If they don't allow all services,
// the game saves that as a refusal.
void CmpUtils::OnUserResponse(const IConsentPlatform::UserResponse& response) {
    consents = response.consents;
    const bool hasAnswered = response.userInteraction != UserInteraction::NoInteraction;   // if not, an earlier answer stays valid
    if (hasAnswered) Preferences::Change({{consentKey, AllowsAllServices(response) ? "1" : "0"}, {confirmedKey, "1"}});
    ReportConsent();   // to analytics
    onCmpConsent();    // tells the ad services about the answer
}

// Sends the player's answer to analytics, in the format that the ad industry uses for it: the TCF string.
void CmpUtils::ReportConsent() {
    const IConsentPlatform& platform = *IConsentPlatform::instance;
    const std::string deviceId = platform.GetControllerId();   // the consent platform's own ID for this device
    platform.GetTcfString([deviceId](const std::string& consent) {
        using namespace AnalyticsDataDispatching;
        const auto analytics = DataFramework::Find<AnalyticsDataDispatcher>();
        if (!analytics) return;
        analytics->FireCMPConsented(
            AnalyticsCMPData().SetPlatform("Usercentrics").SetDeviceId(deviceId).SetTCConsentString(consent));
    });
}

// Gives consent to all services without asking the player. If the consent platform isn't ready, only connects to it. This function
// is then called a second time when the platform is ready.
void CmpUtils::AcceptAll() {
    onCmpInitializeSuccess.Remove(this, &CmpUtils::AcceptAll);   // there is a listener if this is the second call
    if (!initialized) {
        onCmpInitializeSuccess.Add(this, &CmpUtils::AcceptAll);
        return Initialize(/*showPopups=*/false);
    }
    IConsentPlatform::instance->AcceptAll();
    Preferences::SetNumber(consentKey, 1);
    onCmpConsent();
}

// Refuses consent to all services without asking the player. If the consent platform isn't ready, only connects to it. This
// function is then called a second time when the platform is ready.
void CmpUtils::DenyAll() {
    onCmpInitializeSuccess.Remove(this, &CmpUtils::DenyAll);   // there is a listener if this is the second call
    if (!initialized) {
        onCmpInitializeSuccess.Add(this, &CmpUtils::DenyAll);
        return Initialize(/*showPopups=*/false);
    }
    IConsentPlatform::instance->DenyAll();
    Preferences::SetNumber(consentKey, 0);
    onCmpConsent();
}

}  // namespace Corvex
