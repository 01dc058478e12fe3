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
    AUTHORED(fields, title, menu, levelMapMenu);
}

void TitleTransition::OnCreate() { ShowMenu(false); }

void TitleTransition::ShowMenu(bool isShown) {
    for (const auto& part : menu) part->SetActive(isShown);
}

// The transition runs on the dispatcher, because the title screen is destroyed at its end. If a login is completed during the
// transition, this function is called again, and does nothing.
void TitleTransition::PlayTitleTransition(int cityIndex) {
    if (isInTransition) return;
    isInTransition = true;
    title->isInteractable = false;
    transition = Commands::RunOn(LeaveTitle(cityIndex), *DataFramework::Get<MainThreadDispatcher>());
}

// Returns to the title screen if an error has interrupted the transition.
void TitleTransition::OnUpdate() {
    if (!isInTransition || transition.IsRunning()) return;
    ShowMenu(false);
    ReturnToTitle();
}

// Covers the screen with clouds, and opens the map of the player's own city, which is the furthest that they have reached. If it
// can't be loaded, tries the cities before it, one after another, or returns to the title screen: see SelectCityAfterFailure().
CommandEnumerator TitleTransition::LeaveTitle(int ownCity) {
    TimeLogger::Log("PlayTitleTransition Start");
    co_yield PopupManager::GetInstance().WaitForTransitionIn(Popup::TransitionType::Plane);
    std::optional<ButtonHold> buttonLock(std::in_place);
    int cityIndex = ownCity;
    bool wasAskedForDownload = false;
    // True if the player was asked about the download, and then refused it, or it has failed. False while it goes on in the
    // background.
    const auto isCityMissingAfterQuestion = [&] { return wasAskedForDownload && !levelMapMenu->IsDownloading(ownCity); };
    for (;;) {   // each round tries to open one city
        Report(OpeningBegins);
        // An experiment decides whether the player has shorter cities.
        co_yield WithTimeout("ChooseCities", [] { return CommandDelegate(EventNews::ChooseCities()); });
        const auto opening = SelectCity(cityIndex);
        if (cityIndex != ownCity && levelMapMenu->IsDownloading(ownCity)) {
            opening->mayDownload = false;   // only one city is downloaded at a time
        } else if (!opening->mayDownload && !wasAskedForDownload) {
            wasAskedForDownload = true;   // the player is only asked once, even if several cities are tried
            buttonLock.reset();   // so that the player can answer
            co_yield AskForDownload(opening);   // saves the answer in `mayDownload`
            buttonLock.emplace();
        }
        const bool canLoad = opening->mayDownload || opening->isAnyVersionOnDevice;
        opening->hasFailed = !canLoad;   // the next two steps also set `hasFailed` if something goes wrong
        if (!opening->hasFailed) co_yield LoadCity(opening);
        if (!opening->hasFailed) co_yield OpenMap(opening);
        if (!opening->hasFailed) break;

        Report(Failed);
        const auto* nextCity = SelectCityAfterFailure(cityIndex, isCityMissingAfterQuestion());
        if (!nextCity) co_return ReturnToTitle();
        Report(PreviousCityTried);
        cityIndex = nextCity->cityId;
    }
    FinishTransition();
    TimeLogger::Log("PlayTitleTransition End");
    if (cityIndex == ownCity) co_return;
    levelMapMenu->MarkFurthestCityAsMissing();
    const bool doesPlayerKnowWhy = isCityMissingAfterQuestion();
    if (!doesPlayerKnowWhy) levelMapMenu->ExplainMissingCity(ownCity);
}

// Called when a city couldn't be opened. Returns the city before it, which is tried next. Returns null if the player should return
// to the title screen instead. This happens once, if they were asked whether to download the city, and still don't have it. They
// can then look for another network.
const ContentContainer::City* TitleTransition::SelectCityAfterFailure(int failedCity, bool isCityMissingAfterQuestion) {
    const auto* previousCity = FindCityBefore(failedCity);
    if (!previousCity || !isCityMissingAfterQuestion || hasReturnedToTitle) return previousCity;
    hasReturnedToTitle = true;
    return nullptr;
}

// --- Loading a city

// Starts an attempt to open a city. Finds out whether it must be downloaded, and whether that needs the player's permission.
std::shared_ptr<TitleTransition::Opening> TitleTransition::SelectCity(int cityIndex) {
    GetPlayer().GetNonPersistent().SetSelectedWorldId(cityIndex);
    Report(DownloadBegins);   // even if it turns out that nothing must be downloaded
    const auto opening = std::make_shared<Opening>(cityIndex, RuntimeCityAddressable(GetConfiguration().GetCityName(cityIndex)));
    Report(CityResolved);
    const auto content = DataFramework::Get<ZuzivazAddressableManager>();
    const bool isLatestVersionOnDevice = content->HasCity(cityIndex);
    opening->needsDownload = !isLatestVersionOnDevice;
    opening->isAnyVersionOnDevice = content->IsOnDevice(opening->city.GetAddress());
    opening->mayDownload = !opening->needsDownload || Engine::Platform::IsOnWifi();
    if (opening->mayDownload) Report(LoadsUnasked);   // the player needn't be asked, or there is nothing to download
    return opening;
}

// Asks whether the game may use mobile data to download the city. Analytics gets the answer, and then what follows from it.
CommandEnumerator TitleTransition::AskForDownload(std::shared_ptr<Opening> opening) {
    const auto hasAnswered = std::make_shared<bool>(false);
    Zuzivaz::AskForDownload([opening, hasAnswered](bool isYes) {
        Report(isYes ? Accepted : Declined);
        opening->mayDownload = isYes;
        *hasAnswered = true;
    });
    Report(QuestionShown);
    co_yield Commands::WaitWhile([hasAnswered] { return !*hasAnswered; });
    Report(QuestionAnswered);
    Report(opening->mayDownload ? LoadsAccepted : GivenUp);
}

// Loads the city, and shows the progress if it has to be downloaded. If the latest version can't be downloaded, loads the version
// that is on the device.
CommandEnumerator TitleTransition::LoadCity(std::shared_ptr<Opening> opening) {
    const bool isFestival = opening->cityId == WorldLevelIndex::endOfContentWorld;   // the festival has no map to download
    // GetDataAsync() takes any version on the device, even an old one that lacks levels. So download the latest version first.
    if (opening->needsDownload && opening->mayDownload && !isFestival) {
        co_yield WorldMapMenu::UpdateCityOnDevice(opening->cityId, timeout);
    }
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

// Shows the map of the loaded city, which is still covered by clouds.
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

// Lets the player use the map, and removes the title screen.
void TitleTransition::FinishTransition() {
    Report(CityOpen);
    levelMapMenu->SetActivated(true);
    DataFramework::Get<ScreenObserver>()->SetCurrentSceneName("MenuScene");
    GetObject().Destroy();   // at the end of the frame
    levelMapMenu->GetComponent<MapVisits>()->AfterFirstLoad();   // shows events and offers
}

// Returns to the title screen after a failure. The player can try it again there.
void TitleTransition::ReturnToTitle() {
    Report(FailureShown);
    isInTransition = false;
    title->isInteractable = true;
    PopupManager& popups = PopupManager::GetInstance();
    popups.GetDownloadProgressBar()->Hide();
    popups.TransitionOut();
    popups.ShowServerUnreachable(ErrorCodes::addressableDownloadFailed);
}

}  // namespace Corvex
