#include "game/start/TitleTransition.h"

#include <optional>
#include <utility>

#include "engine/platform/Platform.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/analytics/hub/ScreenObserver.h"
#include "game/backend/ErrorCodes.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/content/DownloadProgressBar.h"
#include "game/content/RuntimeAddressables.h"
#include "game/content/ZuzivazAddressableManager.h"
#include "game/events/EventNews.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/hub/MainThreadDispatcher.h"
#include "game/foundation/logging/TimeLogger.h"
#include "game/maps/LevelMapBehaviour.h"
#include "game/maps/MapVisits.h"
#include "game/maps/WithTimeout.h"
#include "game/maps/world/WorldMapMenu.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/messages/PopupYesNo.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserNonPersistent.h"
#include "game/widgets/input/ButtonBlockManager.h"

namespace Corvex {

using CommandLibrary::CommandDelegate;
using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using Popup::PopupManager;
using Zuzivaz::ButtonHold;

REGISTER_COMPONENT(TitleTransition)

namespace {

constexpr int timeoutIncrease = 30;   // seconds
constexpr double menuDelay = 0.5;     // seconds

// Steps of loading the menu, with the numbers that analytics expects.
enum Step {
    OpeningBegins = 0, MenuShown = 1, MapActivated = 2, CityOpen = 3, DownloadBegins = 100, CityResolved, LoadsUnasked,
    Accepted, Declined, QuestionShown, QuestionAnswered, GivenUp, LoadsAccepted, Failed = 200, FailureShown,
    PreviousCityTried
};

// For the Lantern Festival, which comes after all cities, returns the last city.
const ContentContainer::City* FindCityBefore(int cityId) {
    GameConfigurationWrapper& configuration = GetConfiguration();
    const bool isFestival = cityId == WorldLevelIndex::endOfContentWorld;
    return isFestival ? configuration.GetLastCity(/*releasedContentOnly=*/true) : configuration.GetPreviousCity(cityId);
}

void Report(Step step) { DataFramework::Get<ScreenObserver>()->FireMenuProgressionEvent(step, step == CityOpen); }

}  // namespace

struct TitleTransition::Opening {
    int cityId;
    RuntimeCityAddressable city;
    bool needsDownload = false;                 // also true if the device has an old version that lacks levels
    bool isAnyVersionOnDevice = false;
    bool mayDownload = false;                   // no download is needed, or the phone uses Wi-Fi, or the player has agreed
    ContentHandle download;
    std::shared_ptr<const Zuzivaz::WorldData> world;
    bool hasFailed = false;
};

void TitleTransition::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, title, menu, levelMapMenu);
}

void TitleTransition::OnCreate() { ShowMenu(false); }

void TitleTransition::ShowMenu(bool isShown) {
    for (const auto& part : menu) part->SetActive(isShown);
}

// Leads the player from the title screen to the map of their city.
void TitleTransition::PlayTitleTransition(int cityIndex) {
    if (isInTransition) return;   // called again, because a login was completed during the transition
    isInTransition = true;
    title->isInteractable = false;
    // The title screen is destroyed at the end of the transition, so the transition runs on the dispatcher.
    transition = Commands::RunOn(LeaveTitle(cityIndex), *DataFramework::Get<MainThreadDispatcher>());
}

// Returns to the title screen if an error has interrupted the transition.
void TitleTransition::OnUpdate() {
    if (!isInTransition || transition.IsRunning()) return;
    ShowMenu(false);
    ReturnToTitle();
}

// Called when the player taps the play button on the title screen. Clouds cover the screen until the map of their own city is open.
// That is the furthest city that they have reached. If it can't be loaded, the game tries the city before it, and so on.
CommandEnumerator TitleTransition::LeaveTitle(int ownCity) {
    TimeLogger::Log("PlayTitleTransition Start");
    co_yield PopupManager::GetInstance().WaitForTransitionIn(Popup::TransitionType::Plane);   // the clouds
    std::optional<ButtonHold> buttonLock(std::in_place);   // the player can't tap any button
    int cityIndex = ownCity;
    bool wasAskedForDownload = false;
    // True if the player was asked whether to download their city, but isn't getting it: they have refused, or the download has
    // failed.
    const auto isDownloadGivenUp = [&] { return wasAskedForDownload && !levelMapMenu->IsDownloading(ownCity); };
    for (;;) {   // each round tries to open one city
        Report(OpeningBegins);
        // In an A/B test, some players have shorter cities. This finds out whether the player is one of them, because the game must
        // know that before it loads a city. If that takes longer than 20 seconds, the game goes on without it.
        co_yield WithTimeout("ChooseCities", [] { return CommandDelegate(EventNews::ChooseCities()); });
        const auto opening = SelectCity(cityIndex);
        const bool isOwnCityDownloading = cityIndex != ownCity && levelMapMenu->IsDownloading(ownCity);
        if (isOwnCityDownloading) {
            opening->mayDownload = false;   // only one city is downloaded at a time
        } else if (!opening->mayDownload && !wasAskedForDownload) {
            wasAskedForDownload = true;   // the player is only asked once, even if several cities are tried
            buttonLock.reset();   // so that the player can answer
            co_yield AskForDownload(opening);   // saves the answer in `mayDownload`
            buttonLock.emplace();
        }
        // Without a download, the game can still use an older version of the city, if there is one on the phone.
        const bool canLoad = opening->mayDownload || opening->isAnyVersionOnDevice;
        opening->hasFailed = !canLoad;
        if (!opening->hasFailed) co_yield LoadCity(opening);   // sets `hasFailed` if something goes wrong, like the next step
        if (!opening->hasFailed) co_yield OpenMap(opening);
        if (!opening->hasFailed) break;

        Report(Failed);
        const auto* nextCity = SelectCityAfterFailure(cityIndex, isDownloadGivenUp());
        if (!nextCity) co_return ReturnToTitle();
        Report(PreviousCityTried);
        cityIndex = nextCity->cityId;
    }
    FinishTransition();
    TimeLogger::Log("PlayTitleTransition End");
    if (cityIndex == ownCity) co_return;
    // The player is in an earlier city now. Tells them why they aren't in their own.
    const bool doesPlayerKnowWhy = isDownloadGivenUp();
    if (!doesPlayerKnowWhy) levelMapMenu->ExplainMissingCity(ownCity);
}

// Called when the game couldn't open a city after the title screen. Returns the city before it, which is tried next. Returns null
// if the player should return to the title screen instead.
const ContentContainer::City* TitleTransition::SelectCityAfterFailure(int failedCity, bool isDownloadGivenUp) {
    const auto* previousCity = FindCityBefore(failedCity);
    if (!previousCity) return nullptr;   // this was the first city
    // The player has refused to download their city over mobile data, or this download has failed. They may want to look for
    // another network, and try it again. So they return to the title screen, but only once.
    if (isDownloadGivenUp && !hasReturnedToTitle) {
        hasReturnedToTitle = true;
        return nullptr;
    }
    return previousCity;
}

// --- Loading a city

// Begins an attempt to open a city after the title screen. Finds out whether the city must be downloaded, and whether the game may
// do that without asking the player.
std::shared_ptr<TitleTransition::Opening> TitleTransition::SelectCity(int cityIndex) {
    GetPlayer().GetNonPersistent().SetSelectedWorldId(cityIndex);   // tells the rest of the game which city is open
    Report(DownloadBegins);   // analytics expects this step even if nothing must be downloaded
    const auto opening = std::make_shared<Opening>(cityIndex, RuntimeCityAddressable(GetConfiguration().GetCityName(cityIndex)));
    Report(CityResolved);
    const auto content = DataFramework::Get<ZuzivazAddressableManager>();
    const bool isLatestVersionOnDevice = content->HasCity(cityIndex);
    opening->needsDownload = !isLatestVersionOnDevice;
    opening->isAnyVersionOnDevice = content->IsOnDevice(opening->city.GetAddress());
    // Mobile data can cost the player money, so the game must ask them first. But if nothing has to be downloaded, it needn't ask.
    opening->mayDownload = !opening->needsDownload || Engine::Platform::IsOnWifi();
    if (opening->mayDownload) Report(LoadsUnasked);
    return opening;
}

// Asks the player whether the game may use mobile data to download their city. Saves the answer in `opening->mayDownload`. Report()
// tells analytics how far the player gets.
CommandEnumerator TitleTransition::AskForDownload(std::shared_ptr<Opening> opening) {
    const auto hasAnswered = std::make_shared<bool>(false);
    Zuzivaz::AskForDownload([opening, hasAnswered](bool isYes) {
        Report(isYes ? Accepted : Declined);
        opening->mayDownload = isYes;
        *hasAnswered = true;
    });
    Report(QuestionShown);
    co_yield Commands::WaitWhile([hasAnswered] { return !*hasAnswered; });
    // Analytics already knows the answer. These are the next steps: the question is over, and the game loads the city or gives up.
    Report(QuestionAnswered);
    Report(opening->mayDownload ? LoadsAccepted : GivenUp);
}

// Loads a city whose map the player will see next. If it isn't on the phone, this includes the download, with a progress bar. Sets
// `opening->hasFailed` if the city can't be loaded.
CommandEnumerator TitleTransition::LoadCity(std::shared_ptr<Opening> opening) {
    // GetDataAsync() only downloads the city if the phone has no version of it. If there is an old one, without the newest levels,
    // update it first. If that fails, the player gets the old version.
    if (opening->needsDownload && opening->mayDownload) co_yield WorldMapMenu::UpdateCityOnDevice(opening->cityId, timeout);
    const auto onLoaded = [opening](const auto& world) { opening->world = world; };
    const auto onFailed = [opening] { opening->hasFailed = true; };
    const auto onDownloadStarted = [opening](const ContentHandle& handle) { opening->download = handle; };
    opening->city.GetDataAsync(onLoaded, onFailed, /*retryCount=*/0, timeout, onDownloadStarted);
    co_yield Commands::WaitWhile([opening] {
        PopupManager::GetInstance().GetDownloadProgressBar()->UpdateHandle(opening->download);
        return !opening->world && !opening->hasFailed;
    });
    if (opening->hasFailed) timeout += timeoutIncrease;   // gives the next attempt more time
}

// Prepares the menu and the map of the loaded city. Clouds still cover them. They open later, in MapVisits::AfterFirstLoad(). Sets
// `opening->hasFailed` if the map can't be shown.
CommandEnumerator TitleTransition::OpenMap(std::shared_ptr<Opening> opening) {
    Report(MenuShown);
    ShowMenu(true);
    co_yield Commands::WaitForSeconds(menuDelay);
    Report(MapActivated);
    levelMapMenu->SetActive(true);
    levelMapMenu->SetWorldData(opening->world);
    co_yield Commands::WaitWhile([this] { return levelMapMenu->IsLoading(); });
    opening->hasFailed = !levelMapMenu->IsLevelMapReady();
    if (opening->hasFailed) ShowMenu(false);
}

// --- End of the transition

// Called when the map of the player's city is ready. Removes the title screen, and lets the player use the map.
void TitleTransition::FinishTransition() {
    Report(CityOpen);
    levelMapMenu->SetActivated(true);   // from now on, the map reacts to taps
    DataFramework::Get<ScreenObserver>()->SetCurrentSceneName("MenuScene");   // the name of the screen with the map
    GetObject().Destroy();   // the title screen, at the end of the frame
    levelMapMenu->GetComponent<MapVisits>()->AfterFirstLoad();   // removes the clouds, and shows events and offers
}

// Returns to the title screen after a failure. The player can try it again there.
void TitleTransition::ReturnToTitle() {
    Report(FailureShown);
    isInTransition = false;
    title->isInteractable = true;
    PopupManager& popups = PopupManager::GetInstance();
    popups.GetDownloadProgressBar()->Hide();
    popups.TransitionOut();   // removes the clouds, which covered the title screen
    popups.ShowServerUnreachable(ErrorCodes::addressableDownloadFailed);
}

}  // namespace Corvex
