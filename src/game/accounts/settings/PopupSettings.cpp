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
    AUTHORED(fields, scrollView, itemTemplate);
}

void PopupSettings::OnCreate() {
    PopupBase::OnCreate();
    DescribeRows();
}

// Lists the buttons of the settings. Buttons without a text here get it in Refresh(), because it depends on the current state.
// Several logins share the text "Sign in with {0}", and `loginName` replaces the {0}. The sign-in with Google has its own text.
void PopupSettings::DescribeRows() {
    const auto add = [this](Type type, InterfaceSettingsItem::ButtonTypes button, Symbol symbol, const char* text,
                            std::function<void()> action, std::function<bool()> isShown = {}, const char* loginName = "") {
        settingsInfos.push_back({type, {button, symbol, text, std::move(action), std::move(isShown), loginName}});
    };
    add(Type::Profile, BtnGrey, Symbol::Profile, "pa_social_profileInfo", Open<PopupEditProfile>);
    add(Type::Languages, BtnGrey, Symbol::Languages, "pu_settings_languages", Open<PopupLanguages>);
    add(Type::Notification, BtnGrey, Symbol::Notifications, "", [this] { HandleNotifications(); });
    add(Type::Privacy, BtnGrey, Symbol::Privacy, "pu_settings_privacy", [] { OpenPage(&GameParametersObject::privacyPage); });
    add(Type::PrivacySettings, BtnGrey, Symbol::PrivacySettings, "pu_settings_privacy_settings",
        [] { DataFramework::Get<CmpUtils>()->ShowSecondLayer(); }, [] { return DataFramework::Get<CmpUtils>()->IsCmpRegion(); });
    add(Type::CCPA, BtnGrey, Symbol::CCPA, "ccpa_setting", Open<PopupCCPA>);
    add(Type::Tos, BtnGrey, Symbol::Service, "pu_settings_tos", [] { OpenPage(&GameParametersObject::termsPage); });
    add(Type::Support, BtnGrey, Symbol::Support, "pu_settings_support",
        [] { DataFramework::Get<HelpshiftBehaviour>()->ShowSupport(); });
    add(Type::AccountData, BtnGrey, Symbol::AccountData, "pu_settings_accountData",
        [] { OpenPage(&GameParametersObject::accountDataPage); });
    add(Type::SignInWithApple, BtnWhite, Symbol::Apple, "pu_settings_LogIn", [this] { HandleSignInWithApple(); }, [] {
        return AppleSignInHelper::IsSupported() && !DataFramework::Get<AppleSignInHelper>()->IsSignedIn();
    }, "Apple");
    add(Type::SignInWithGoogle, BtnBlue, Symbol::Google, "", [this] { HandleSignInWithGoogle(); }, GoogleSignInHelper::IsSupported);
    add(Type::FB, BtnGrey, Symbol::Facebook, "", [this] { HandleFB(); }, {}, "Facebook");
    add(Type::SocialLogin, BtnGreen, Symbol::GooglePlay, "", [this] { HandleSocialLogin(); },
        [] { return IGamesService::instance != nullptr; }, "Google Play");
    add(Type::DeleteAccount, BtnBlue, Symbol::None, "pu_settings_delete_account_button", AccountDeletion::Ask);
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
    const Engine::Vector2 first = itemTemplate->GetTransform().GetAnchoredPosition();
    for (const auto& [type, info] : settingsInfos) {
        const bool isShown = !info.isAvailable || info.isAvailable();
        if (!isShown) continue;
        Engine::SceneObject& object = Engine::SceneObject::Instantiate(*itemTemplate, &*scrollView);
        const float y = DistanceBetweenItems * settingsItems.size() + firstOffset;
        object.SetName(Engine::ToName(type));
        object.GetTransform().SetAnchoredPosition(first - Engine::Vector2(0, y));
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

// Logs the player out of Facebook, or in if they are logged out.
void PopupSettings::HandleFB() {
    if (FBHandler::IsLoggedIn()) {
        const auto onFailure = [] { PopupManager::GetInstance().ShowServerUnreachable(ErrorCodes::facebookIsUnreachable); };
        return DataFramework::Get<FBHandler>()->Logout(onFailure);
    }
    ClosePopup();
    LogInWithFacebook();
}

// Logs the player out of Google, or in if they are logged out.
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

// Logs the player out of the phone's games service, such as Google Play, or in if they are logged out.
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

// Called when the player has logged in to the phone's games service, or has failed to.
void PopupSettings::OnAuthenticate(SignInResult result) {
    GetPlayer().GetSettings().SetThirdPartyLoggedIn(result == SignInResult::Success);
    if (result == SignInResult::Success) {
        // The games service doesn't report logins that the game has requested. AccountLinks listens to this event, and sends the
        // login to the backend.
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
