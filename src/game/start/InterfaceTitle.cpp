#include "game/start/InterfaceTitle.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/graphics/PreloadPictures.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/accounts/popups/PopupIdfa.h"
#include "game/accounts/popups/PopupTerms.h"
#include "game/accounts/settings/AccountDeletion.h"
#include "game/ads/consent/ATTHelper.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/AppRecords.h"
#include "game/backend/ErrorCodes.h"
#include "game/backend/GameConfigLoader.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/content/ZuzivazAddressableManager.h"
#include "game/device/LocalizationInitializer.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/TimeLogger.h"
#include "game/logins/FBHandler.h"
#include "game/logins/GoogleSignInHelper.h"
#include "game/popups/framework/GoogleBackButtonManager.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/friends/LogInWithFacebook.h"
#include "game/popups/messages/PopupMessage.h"
#include "game/popups/messages/PopupYesNo.h"
#include "game/social/friends/FriendPopups.h"
#include "game/start/TitleTransition.h"
#include "game/state/events/OnboardingPhase2ABTestSetting.h"
#include "game/state/storage/AccountLinks.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex {

using AnalyticsDataDispatching::AnalyticsDataDispatcher;
using AnalyticsDataDispatching::AnalyticsInitialLoadData;
using AnalyticsDataDispatching::AnalyticsSceneLoadingData;
using Engine::Clock;
using Popup::PopupManager;

REGISTER_COMPONENT(InterfaceTitle)

namespace {

constexpr double pauseAfterCity = 0.1, pauseBeforePlayButton = 0.15;
constexpr double maxConfigurationSeconds = 5;
constexpr float barShareAfterDownload = 0.1f;   // share of the bar for the steps after the download

// Opens a popup, and waits until the player has closed it, or until it has failed to open. Waits first if the player is busy, for
// example with the question whether to quit, or whether ad networks may use their data.
template <class T, class Data>
Engine::Routine ShowAndWait(Data data) {
    co_await Engine::While{[] { return PopupManager::GetInstance().IsPlayerBusy(); }};
    const auto isOver = std::make_shared<bool>(false);
    data.onClose = data.onUnopenable = data.onSilentError = [isOver] { *isOver = true; };
    PopupManager::GetInstance().ShowPopup<T>(Popup::OpenFlags::None, data);
    co_await Engine::Until{[isOver] { return *isOver; }};
}

// Returns the furthest city that the player has reached.
int GetCurrentCityIndex() { return GetPlayer().GetProgress().GetCurrentWorld().GetWorldId(); }

// Tells analytics that the game has started, and describes the player.
void ReportStart() {
    AnalyticsInitialLoadData record;
    record.SetGameLanguage(LocalizationInitializer::GetCurrentLanguage())
        .SetLimitAdTracking(AnalyticsDataDispatcher::limitedAdTracking);
    if (FBHandler::IsLoggedIn()) record.SetNumFriendsPlaying(DataFramework::Get<FBHandler>()->GetFriendsCount());
    DataFramework::Get<AnalyticsDataDispatcher>()->FireInitialLoadCompleted(std::move(record));
}

}  // namespace

void InterfaceTitle::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, titleTransition, loadingBar, playButton, googleButton, facebookButton, facebookHint);
}

// The buttons stay hidden until the game is loaded.
void InterfaceTitle::OnCreate() {
    Engine::PreloadPictures(GetObject());
    for (const auto& button : {playButton, googleButton, facebookButton}) button->GetObject().SetActive(false);
    playButton->clicked.Add(this, &InterfaceTitle::OnTitleButton);
    googleButton->clicked.Add(this, &InterfaceTitle::OnGoogleButton);
    facebookButton->clicked.Add(this, &InterfaceTitle::OnFBButton);
    facebookHint->clicked.Add(this, &InterfaceTitle::OnFBHint);
    DataFramework::Get<GoogleBackButtonManager>()->RegisterListener(*this, BackButtonListener::TitleScreen);
}

void InterfaceTitle::OnDestroy() {
    if (DataFramework::IsNotNull()) {
        DataFramework::Get<GoogleBackButtonManager>()->RemoveListener(BackButtonListener::TitleScreen);
    }
}

// Takes over the picture and the progress of the loading screen, which disappears now. Then continues to load.
void InterfaceTitle::TakeOverScreen(const LoadingBar& oldBar, Engine::SceneObject& titlePicture) {
    titleObject = titlePicture;
    titleObject->GetTransform().SetParent(&GetTransform(), /*keepWorldPlace=*/false);
    titleObject->GetTransform().SetAsFirstSibling();
    loadingBar->GetObject().SetActive(true);
    loadingBar->ContinueFrom(oldBar);
    StartRoutine(Load());
}

// --- Loading

// The game is starting, and the player sees the title screen with a loading bar. Loads what they need to play, such as their city.
// Then shows the play button.
Engine::Routine InterfaceTitle::Load() {
    TimeLogger::Log("InterfaceTitle.Start Start");
    co_await Engine::NextFrame{};   // the loading screen is removed in this frame
    const auto questions = StartRoutine(AskWhileLoading());   // for example whether the player accepts the terms
    DataFramework::Get<AnalyticsDataDispatcher>()->FireSceneLoadingCompleted(
        AnalyticsSceneLoadingData().SetSceneName("MenuScene").SetLoadingDurationInSeconds(gameSceneLoadingTime));
    co_await LoadCityContent();
    co_await Engine::Seconds{pauseAfterCity};   // the loading bar moves smoothly, and catches up meanwhile

    // The configuration arrives while the game waits for Facebook.
    const auto configuration = StartRoutine(WaitForConfiguration());
    co_await FBHandler::WaitForSdk();   // only then it is known whether the player is logged in to Facebook
    co_await configuration;
    // The game may be logging the player in. They must wait for that, because the login can bring other progress.
    const auto userData = DataFramework::Get<UserDataBehaviour>();
    co_await Engine::While{[userData] { return userData->GetAccountLinks().IsLoggingIn(); }};

    co_await questions;
    TimeLogger::Log("InterfaceTitle.Start End");
    co_await loadingBar->FadeOut();
    userData->SetFinishedStartup(true);
    AccountDeletion::Resume();
    co_await Engine::Seconds{pauseBeforePlayButton};   // the button appears a moment after the bar has disappeared
    playButton->GetObject().SetActive(true);
    UpdateLoginButtons();
}

// Makes sure that the player's city is on the phone. Downloads it if necessary, while the loading bar shows the progress.
Engine::Routine InterfaceTitle::LoadCityContent() {
    const auto analytics = DataFramework::Get<AnalyticsDataDispatcher>();
    const auto content = DataFramework::Get<ZuzivazAddressableManager>();
    analytics->FireInitialLoadStarted();
    const double start = Clock::GetRealtime();
    // The catalog lists everything that can be downloaded. Without it, no download can start.
    co_await Engine::Until{[content] { return content->IsInitialized(); }};
    content->ResetCatalog();   // only if the configuration requests it

    AnalyticsSceneLoadingData cityRecord;
    cityRecord.SetSceneName(GetConfiguration().GetCityName(GetCurrentCityIndex()));
    analytics->FireSceneLoadingStarted(cityRecord);
    // In spite of its name, this function starts the download. It returns nothing if the city is already on the phone. On mobile
    // data, it doesn't download anything either, because the game asks the player first, after they have tapped the play button.
    const auto download = content->GetDownloadDependenciesHandle();
    const float fillBefore = loadingBar->GetFillAmount();
    while (download && !download->IsDone()) {
        const float fill = fillBefore + download->GetProgress() * (1 - fillBefore - barShareAfterDownload);
        loadingBar->SetFillAmount(std::max(loadingBar->GetFillAmount(), fill));   // the bar never moves back
        co_await Engine::NextFrame{};
    }
    analytics->FireSceneLoadingCompleted(cityRecord.SetLoadingDurationInSeconds(Clock::GetRealtime() - start));
    ReportStart();
}

// Waits for the latest configuration from the server, but at most 5 seconds.
Engine::Routine InterfaceTitle::WaitForConfiguration() {
    GameConfigLoader& loader = *DataFramework::Get<GameConfigLoader>();
    loader.TryToGetConfiguration();
    const double deadline = Clock::GetUnscaledTime() + maxConfigurationSeconds;
    // A player without any progress may have played on another phone before. So also wait for their saved game from the server.
    const CloudSync& sync = GetPlayer().GetCloudSync();
    const bool isBeginner = GetPlayer().GetProgress().GetMax().IsFirstLevel();
    co_await Engine::While{[&loader, &sync, isBeginner, deadline] {
        const bool isWaitingForProgress = isBeginner && sync.IsSyncing();
        const bool isWaiting = loader.IsGettingConfiguration() || isWaitingForProgress;
        return isWaiting && Clock::GetUnscaledTime() < deadline;
    }};
}

Engine::Routine InterfaceTitle::AskWhileLoading() {
    co_await Engine::Until{[] { return GetPlayer().IsInitialized(); }};
    co_await AskForTerms();
    co_await AskForTracking();
}

// Asks the player to accept the terms if their version is newer than the accepted one. If the configuration has no terms, new
// players see the terms that are built into the game.
Engine::Routine InterfaceTitle::AskForTerms() {
    Zuzivaz::TermsPopupData data;
    PolicyConfig& policies = data.policyConfig;
    policies = GetConfiguration().policyConfig;
    const GameParametersObject& pages = DataFramework::Get<GameConfigBehaviour>()->GetGameParameters();
    // The built-in pages count as version 0, so that players who have accepted any version before aren't asked again.
    if (policies.tos.url.empty()) policies.tos = {0, pages.termsPage};
    if (policies.privacy.url.empty()) policies.privacy = {0, pages.privacyPage};
    if (policies.summary.url.empty()) policies.summary = {0, pages.legalLink};
    const UserSettings& settings = GetPlayer().GetSettings();
    const bool areAccepted = settings.GetLastAcknowledgedToS() >= policies.tos.versionId &&
                             settings.GetLastAcknowledgedPrivacy() >= policies.privacy.versionId &&
                             settings.GetLastAcknowledgedSummary() >= policies.summary.versionId;
    if (!areAccepted) co_await ShowAndWait<Zuzivaz::PopupTerms>(std::move(data));
}

// Some phones ask the player whether the game may track them. Before that, PopupIdfa explains why the game needs it. Opens this
// popup if the configuration wants it now, at the start of the game. It refuses to open if the player has already answered.
Engine::Routine InterfaceTitle::AskForTracking() {
    const auto config = DataFramework::Get<GameConfigBehaviour>();
    const IdfaConfiguration& configuration = config->GetIdfaConfig();
    const bool needsExplanation = ATTHelper::SupportsATT() && !config->GetUI().idfaShowInstantly;
    // The configuration has one moment for the first explanation, and another one for repeating it if the player has refused.
    const bool hasNeverBeenShown = GetPlayer().GetSettings().GetIdfa().GetReminderCount() == -1;   // 0 after the first time
    const IdfaPlacement placement = hasNeverBeenShown ? configuration.initialPlacement : configuration.cooldown.placement;
    if (!needsExplanation || placement != IdfaPlacement::OnAppStart) co_return;
    Zuzivaz::IdfaData data;
    data.placement = placement;
    data.configuration = configuration;
    co_await ShowAndWait<Zuzivaz::PopupIdfa>(std::move(data));
}

// --- Buttons

// Shows a login button for each account with which the player can still log in.
void InterfaceTitle::UpdateLoginButtons() {
    googleButton->GetObject().SetActive(GoogleSignInHelper::IsSupported() &&
                                        !DataFramework::Get<GoogleSignInHelper>()->IsSignedIn());
    facebookButton->GetObject().SetActive(!FBHandler::IsLoggedIn());
}

// Logs the player in with Google, and then enters the game.
void InterfaceTitle::OnGoogleButton() {
    const auto onResult = [this, self = Engine::Hold(this)](SignInResult result) {
        if (result == SignInResult::Success) {
            OnLoggedIn();
        } else if (result == SignInResult::NetworkError) {
            PopupManager::GetInstance().ShowServerUnreachable(ErrorCodes::internetIsUnreachable);
        } else if (result == SignInResult::Error) {
            Zuzivaz::ShowError(Translate("pu_settings_google_login_failed"));
        }
    };
    DataFramework::Get<GoogleSignInHelper>()->SignIn(onResult, /*onlySilently=*/false, /*autoLogin=*/false);
}

void InterfaceTitle::OnFBButton() {
    LogInWithFacebook([this, self = Engine::Hold(this)] { OnLoggedIn(); });
}

void InterfaceTitle::OnFBHint() {
    Zuzivaz::PopupConnectNowData data;
    data.connectAction = [this, self = Engine::Hold(this)] { OnLoggedIn(); };
    PopupManager::GetInstance().ShowPopup<Zuzivaz::PopupConnectNow>(Popup::OpenFlags::None, data);
}

// Does nothing if the player has left the title screen before the login was complete.
void InterfaceTitle::OnLoggedIn() {
    if (!IsDestroyed()) StartRoutine(EnterWhenLoggedIn());
}

// Called when the player has logged in on the title screen, for example with Google. They needn't tap the play button then: the map
// of their city opens by itself.
Engine::Routine InterfaceTitle::EnterWhenLoggedIn() {
    UpdateLoginButtons();   // hides the button of this login
    co_await Engine::NextFrame{};   // IsLoggingIn() may only become true after this function was called
    // The server may have other progress for this login. Then the player is asked which one they want to keep. After that, they see
    // a spinner until their choice has been applied. It can lead to another city.
    co_await Engine::While{[] {
        const PopupManager& popups = PopupManager::GetInstance();
        return GetPlayer().GetAccountLinks().IsLoggingIn() || popups.HasOpenPopup() || popups.GetShowSpinner();
    }};
    OnTitleButton();
}

// Called when the player taps the play button on the title screen. Leads them to the map of their city.
void InterfaceTitle::OnTitleButton() {
    TimeLogger::Log("Title Button Click");
    // An A/B test gives some players shorter cities. The configuration was updated behind the title screen, and may have added the
    // player to the test, or removed them. This only saves the change: their cities stay the same until the next start of the game.
    GetPlayer().GetProgress().GetOnboardingPhase2Settings().UpdateEventStatus();
    TimeLogger::LogStart("InterFaceTitle.EnterLevelMap");
    titleTransition->PlayTitleTransition(GetCurrentCityIndex());
}

// The phone's back button quits the game, if the player confirms it.
bool InterfaceTitle::OnGoogleBackButtonPressed() {
    if (!GetObject().IsActive()) return true;   // passes the press on to the next listener
    Zuzivaz::AskWhetherToQuit();
    return false;
}

}  // namespace Corvex
