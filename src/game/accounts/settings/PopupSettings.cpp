#include "game/accounts/settings/PopupSettings.h"

#include "engine/core/Enum.h"
#include "engine/platform/Platform.h"
#include "engine/scene/Fields.h"
#include "game/accounts/popups/PopupCCPA.h"
#include "game/accounts/popups/PopupLanguages.h"
#include "game/accounts/profile/PopupEditProfile.h"
#include "game/accounts/push/AWSSimpleNotification.h"
#include "game/accounts/settings/AccountDeletion.h"
#include "game/ads/consent/CmpUtils.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/ServiceRecords.h"
#include "game/backend/ErrorCodes.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/logins/AppleSignInHelper.h"
#include "game/logins/FBHandler.h"
#include "game/logins/GoogleSignInHelper.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/friends/LogInWithFacebook.h"
#include "game/popups/messages/PopupMessage.h"
#include "game/popups/support/HelpshiftBehaviour.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"
#include "game/tutorials/FTUEManager.h"
#include "game/tutorials/MapTutorials.h"

namespace Corvex::Zuzivaz {

using AnalyticsDataDispatching::AnalyticsDataDispatcher;
using AnalyticsDataDispatching::AnalyticsLoginData;
using Popup::PopupManager;
using enum InterfaceSettingsItem::ButtonTypes;
using Symbol = InterfaceSettingsItem::SymbolTypes;
using Type = InterfaceSettingsItem::SettingTypes;

REGISTER_COMPONENT(PopupSettings)

namespace {

constexpr float DistanceBetweenItems = 100, firstOffset = 10;

const GameParametersObject& GetParameters() { return DataFramework::Get<GameConfigBehaviour>()->GetGameParameters(); }

template <class T>
void Open() {
    PopupManager::GetInstance().ShowPopup<T>();
}

void OpenPage(std::string GameParametersObject::*page) { Engine::Platform::OpenUrl(GetParameters().*page); }

AnalyticsDataDispatcher& GetAnalytics() { return *DataFramework::Get<AnalyticsDataDispatcher>(); }
AnalyticsLoginData DescribeLogin() {   // for analytics
    return AnalyticsLoginData().SetThirdPartyLoginType("PlayService").SetAutoLogin(false);
}

}  // namespace

void PopupSettings::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, scrollView, itemTemplate);
}

void PopupSettings::OnCreate() {
    PopupBase::OnCreate();
    DescribeRows();
}

// Defines the buttons of the settings, from top to bottom. Some have no text here, because it depends on the current state, for
// example "Log in" or "Log out". Refresh() adds these texts. Some texts contain a placeholder for the `loginName`.
void PopupSettings::DescribeRows() {
    const auto isConsentRequired = [] { return DataFramework::Get<CmpUtils>()->IsCmpRegion(); };   // by the law of the region
    const auto canSignInWithApple = [] {
        return AppleSignInHelper::IsSupported() && !DataFramework::Get<AppleSignInHelper>()->IsSignedIn();
    };
    const auto hasGamesService = [] { return IGamesService::instance != nullptr; };

    settingsInfos = {
        {Type::Profile, {.symbol = Symbol::Profile, .text = "pa_social_profileInfo", .onSettingPressed = Open<PopupEditProfile>}},
        {Type::Languages, {.symbol = Symbol::Languages, .text = "pu_settings_languages", .onSettingPressed = Open<PopupLanguages>}},
        {Type::Notification, {.symbol = Symbol::Notifications, .onSettingPressed = [this] { HandleNotifications(); }}},
        {Type::Privacy,
         {.symbol = Symbol::Privacy,
          .text = "pu_settings_privacy",
          .onSettingPressed = [] { OpenPage(&GameParametersObject::privacyPage); }}},
        {Type::PrivacySettings,
         {.symbol = Symbol::PrivacySettings,
          .text = "pu_settings_privacy_settings",
          .onSettingPressed = [] { DataFramework::Get<CmpUtils>()->ShowSecondLayer(); },
          .isAvailable = isConsentRequired}},
        {Type::CCPA, {.symbol = Symbol::CCPA, .text = "ccpa_setting", .onSettingPressed = Open<PopupCCPA>}},
        {Type::Tos,
         {.symbol = Symbol::Service,
          .text = "pu_settings_tos",
          .onSettingPressed = [] { OpenPage(&GameParametersObject::termsPage); }}},
        {Type::Support,
         {.symbol = Symbol::Support,
          .text = "pu_settings_support",
          .onSettingPressed = [] { DataFramework::Get<HelpshiftBehaviour>()->ShowSupport(); }}},
        {Type::AccountData,
         {.symbol = Symbol::AccountData,
          .text = "pu_settings_accountData",
          .onSettingPressed = [] { OpenPage(&GameParametersObject::accountDataPage); }}},
        {Type::SignInWithApple,
         {.button = BtnWhite,
          .symbol = Symbol::Apple,
          .text = "pu_settings_LogIn",
          .onSettingPressed = [this] { HandleSignInWithApple(); },
          .isAvailable = canSignInWithApple,
          .loginName = "Apple"}},
        {Type::SignInWithGoogle,
         {.button = BtnBlue,
          .symbol = Symbol::Google,
          .onSettingPressed = [this] { HandleSignInWithGoogle(); },
          .isAvailable = GoogleSignInHelper::IsSupported}},
        {Type::FB, {.symbol = Symbol::Facebook, .onSettingPressed = [this] { HandleFB(); }, .loginName = "Facebook"}},
        {Type::SocialLogin,
         {.button = BtnGreen,
          .symbol = Symbol::GooglePlay,
          .onSettingPressed = [this] { HandleSocialLogin(); },
          .isAvailable = hasGamesService,
          .loginName = "Google Play"}},
        {Type::DeleteAccount,
         {.button = BtnBlue, .text = "pu_settings_delete_account_button", .onSettingPressed = AccountDeletion::Ask}},
    };
}

void PopupSettings::OnStart() {
    GetPlayer().GetSettings().NotificationsEnabledChanged().Add(this, &PopupSettings::OnNotificationsChanged);
    DataFramework::Get<FBHandler>()->loggedInChanged.Add(this, &PopupSettings::OnLoginChanged);
    DataFramework::Get<GoogleSignInHelper>()->loggedInChanged.Add(this, &PopupSettings::OnLoginChanged);
    DataFramework::Get<AppleSignInHelper>()->loggedInChanged.Add(this, &PopupSettings::OnLoginChanged);
}

void PopupSettings::OnEnable() {
    PopupBase::OnEnable();
    scrollView->SetAnchoredPosition({0, 0});
    Refresh();
}

// If the tutorial about the profile is running, tells it which button it should point at.
void PopupSettings::OnFadedIn() {
    if (auto* tutorial = FTUEManager::GetInstance()->GetCurrentFTUE<ProfileFTUE>()) {
        tutorial->profileButton = GetItem(Type::Profile)->GetComponent<Engine::Button>();
    }
}

// --- The list

// Updates the buttons whose text tells whether something is on, or whether the player is logged in.
void PopupSettings::Refresh() {
    const bool areNotificationsOn = GetPlayer().GetSettings().GetNotificationsEnabled();
    const bool isInGoogle = DataFramework::Get<GoogleSignInHelper>()->IsSignedIn();
    const bool isInGamesService = IGamesService::instance && IGamesService::instance->IsSignedIn();
    const std::map<Type, const char*> texts = {
        {Type::Notification, areNotificationsOn ? "pu_settings_notifications_on" : "pu_settings_notifications_off"},
        {Type::SignInWithGoogle, isInGoogle ? "pu_settings_SignOutFromGoogle" : "pu_settings_SignInWithGoogle"},
        {Type::FB, FBHandler::IsLoggedIn() ? "pu_settings_LogOut" : "pu_settings_LogIn"},
        {Type::SocialLogin, isInGamesService ? "pu_settings_LogOut" : "pu_settings_LogIn"},
    };
    for (auto& [type, info] : settingsInfos) {
        if (const auto text = texts.find(type); text != texts.end()) info.text = text->second;
    }
    RebuildList();
}

// Replaces all buttons with new ones. Leaves out those that the phone doesn't support, or that don't apply to the player.
void PopupSettings::RebuildList() {
    for (auto& [type, oldItem] : settingsItems) oldItem->GetObject().Destroy();
    settingsItems.clear();
    const Engine::Vector2 templatePosition = itemTemplate->GetTransform().GetAnchoredPosition();
    for (const auto& [type, info] : settingsInfos) {
        const bool isShown = !info.isAvailable || info.isAvailable();
        if (!isShown) continue;
        Engine::SceneObject& object = Engine::SceneObject::Instantiate(*itemTemplate, &*scrollView);
        const float y = DistanceBetweenItems * settingsItems.size() + firstOffset;
        object.SetName(Engine::ToName(type));
        object.GetTransform().SetAnchoredPosition(templatePosition - Engine::Vector2(0, y));
        object.SetActive(true);
        settingsItems[type] = object.GetComponent<InterfaceSettingsItem>();
        settingsItems[type]->SetInfo(info);
    }
    scrollView->SetHeight(DistanceBetweenItems * settingsItems.size() + 2 * firstOffset);
}

// --- Actions

void PopupSettings::HandleNotifications() {
    const bool isOn = GetPlayer().GetSettings().GetNotificationsEnabled();
    if (!isOn) DataFramework::Get<AWSSimpleNotification>()->Register();
    GetPlayer().GetSettings().SetNotificationsEnabled(!isOn);
}

// Logs the player out of Facebook. If they are logged out, closes the settings and logs them in.
void PopupSettings::HandleFB() {
    if (FBHandler::IsLoggedIn()) {
        const auto onFailure = [] { PopupManager::GetInstance().ShowServerUnreachable(ErrorCodes::facebookIsUnreachable); };
        DataFramework::Get<FBHandler>()->Logout(onFailure);
    } else {
        ClosePopup();
        LogInWithFacebook();
    }
}

// Logs the player out of Google. If they are logged out, closes the settings and logs them in.
void PopupSettings::HandleSignInWithGoogle() {
    const auto google = DataFramework::Get<GoogleSignInHelper>();
    if (google->IsSignedIn()) return google->SignOut();
    ClosePopup();
    const auto onResult = [](SignInResult result) {
        if (result == SignInResult::NetworkError) {
            PopupManager::GetInstance().ShowServerUnreachable(ErrorCodes::internetIsUnreachable);
        } else if (result == SignInResult::Error) {
            ShowError(Translate("pu_settings_google_login_failed"));
        }
    };
    google->SignIn(onResult, /*onlySilently=*/false, /*autoLogin=*/false);
}

// Logs the player in to Apple. The settings close when that has succeeded or failed, but stay open if the player cancels it.
void PopupSettings::HandleSignInWithApple() {
    const auto close = [this, self = Engine::Handle(this)] {
        if (self && self->GetObject().IsActive()) ClosePopup();
    };
    const auto onError = [close](const IAppleSignIn::Error& error) {
        if (error.code == IAppleSignIn::cancelledByUser) return;
        close();
        ShowError(error.description);
    };
    DataFramework::Get<AppleSignInHelper>()->SignIn(close, onError, IAppleSignIn::IncludeFullName | IAppleSignIn::IncludeEmail,
                                                    /*autoLogin=*/false);
}

// Logs the player out of the phone's games service, such as Google Play. If they are logged out, logs them in.
void PopupSettings::HandleSocialLogin() {
    if (IGamesService::instance->IsSignedIn()) {
        IGamesService::instance->SignOut();
        GetPlayer().GetSettings().SetThirdPartyLoggedIn(false);   // otherwise the next start would log in again
        return Refresh();
    }
    GetAnalytics().FireThirdPartyLoginAttempting(DescribeLogin());
    const auto onFinished = [this, self = Engine::Hold(this)](SignInResult result) { OnAuthenticate(result); };
    IGamesService::instance->Authenticate(/*mayAsk=*/true, onFinished);
}

// Called after the player has tried to log in to the phone's games service, such as Google Play.
void PopupSettings::OnAuthenticate(SignInResult result) {
    // After a success, the game logs the player in again at each start, without asking them.
    GetPlayer().GetSettings().SetThirdPartyLoggedIn(result == SignInResult::Success);
    if (result == SignInResult::Success) {
        // The listeners of this event link the login to the player's account. The games service doesn't fire it for logins that the
        // game has requested, so fire it here.
        IGamesService::instance->loggedInChanged({.isLoggedIn = true});
        GetAnalytics().FireThirdPartyLoginSucceeded(DescribeLogin());
    } else if (result == SignInResult::Cancelled) {
        GetAnalytics().FireThirdPartyLoginCancelled(DescribeLogin());
    } else {
        GetAnalytics().FireThirdPartyLoginFailed(DescribeLogin().SetErrorCode("Unknown Error"));
        PopupManager::GetInstance().ShowServerUnreachable(ErrorCodes::thirdPartyLoginUnsuccessful);
    }
    Refresh();
}

}  // namespace Corvex::Zuzivaz
