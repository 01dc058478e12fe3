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

constexpr int longerTimeout = 30;
constexpr double menuDelay = 0.5;

// Steps of loading the menu, with the numbers that analytics expects.
enum Step {
    OpeningBegins = 0, MenuShown = 1, MapActivated = 2, CityOpen = 3, DownloadBegins = 100, CityResolved, LoadsUnasked,
    Accepted, Declined, QuestionShown, QuestionAnswered, GivenUp, LoadsAccepted, Failed = 200, FailureShown,
    PreviousCityTried
};

// For the Lantern Festival, returns the last city.
const ContentContainer::City* FindCityBefore(int cityId) {
    GameConfigurationWrapper& document = GetConfiguration();
    return cityId == WorldLevelIndex::endOfContentWorld ? document.GetLastCity(true) : document.GetPreviousCity(cityId);
}

void Report(Step step) { DataFramework::Get<ScreenObserver>()->FireMenuProgressionEvent(step, step == CityOpen); }

}  // namespace

struct TitleTransition::Opening {
    int cityId;
    RuntimeCityAddressable city;
    // `isThere`: the player can play without a download. `isOnDevice`: any version of the
    // city is on the device, even if it lacks levels.
    bool isThere = false, isOnDevice = false;
    bool mayLoad = false;
    std::optional<bool> answer;                 // whether the player agrees to the download; empty until they have answered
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
    if (std::exchange(isFlying, true)) return;
    title->isInteractable = false;
    flight = Commands::RunOn(Fly(cityIndex), *DataFramework::Get<MainThreadDispatcher>());
}

// Returns to the title screen if an error has interrupted the transition.
void TitleTransition::OnUpdate() {
    if (!isFlying || flight.IsRunning()) return;
    ShowMenu(false);
    StayOnTitle();
}

CommandEnumerator TitleTransition::Fly(int ownCity) {
    TimeLogger::Log("PlayTitleTransition Start");
    co_yield PopupManager::GetInstance().WaitForTransitionIn(Popup::TransitionType::Plane);
    std::optional<ButtonHold> hold(std::in_place);
    int cityIndex = ownCity;
    bool wasAsked = false;
    const auto isOwnComing = [=, this] { return levelMapMenu->IsDownloading(ownCity); };
    for (;;) {
        Report(OpeningBegins);
        co_yield WithTimeout("ChooseCities", [] { return CommandDelegate(EventNews::ChooseCities()); });
        const auto opening = SelectCity(cityIndex);
        if (cityIndex != ownCity && isOwnComing()) {
            opening->mayLoad = false;   // don't start a second download while the player's own city is still being downloaded
        } else if (!opening->mayLoad && !std::exchange(wasAsked, true)) {
            hold.reset();
            co_yield AskForDownload(opening);
            hold.emplace();
        }
        // If the latest version can't be downloaded, use the version on the device.
        opening->hasFailed = !opening->mayLoad && !opening->isOnDevice;
        if (!opening->hasFailed) co_yield LoadCity(opening);
        if (!opening->hasFailed) co_yield OpenMap(opening);
        if (!opening->hasFailed) break;

        Report(Failed);
        const auto* before = FindCityBefore(cityIndex);
        if (!before || (wasAsked && !isOwnComing() && !std::exchange(hasStayed, true))) co_return StayOnTitle();
        Report(PreviousCityTried);
        cityIndex = before->cityId;
    }
    Land();
    TimeLogger::Log("PlayTitleTransition End");
    if (cityIndex == ownCity) co_return;
    levelMapMenu->MarkFurthestCityAsMissing();
    if (isOwnComing() || !wasAsked) levelMapMenu->ExplainMissingCity(ownCity);   // otherwise the player already knows the reason
}

// --- Loading a city

std::shared_ptr<TitleTransition::Opening> TitleTransition::SelectCity(int cityIndex) {
    GetPlayer().GetNonPersistent().SetSelectedWorldId(cityIndex);
    Report(DownloadBegins);
    const auto opening = std::make_shared<Opening>(cityIndex, RuntimeCityAddressable(GetConfiguration().GetCityName(cityIndex)));
    Report(CityResolved);
    const auto content = DataFramework::Get<ZuzivazAddressableManager>();
    opening->isThere = content->HasCity(cityIndex);
    opening->isOnDevice = content->IsOnDevice(opening->city.GetAddress());
    opening->mayLoad = opening->isThere || Engine::Platform::IsOnWifi();
    if (opening->mayLoad) Report(LoadsUnasked);
    return opening;
}

CommandEnumerator TitleTransition::AskForDownload(std::shared_ptr<Opening> opening) {
    Zuzivaz::AskForDownload([opening](bool isYes) {
        Report(isYes ? Accepted : Declined);
        opening->answer = isYes;
    });
    Report(QuestionShown);
    co_yield Commands::WaitWhile([opening] { return !opening->answer; });
    Report(QuestionAnswered);
    opening->mayLoad = *opening->answer;
    Report(opening->mayLoad ? LoadsAccepted : GivenUp);
}

CommandEnumerator TitleTransition::LoadCity(std::shared_ptr<Opening> opening) {
    const bool isFestival = opening->cityId == WorldLevelIndex::endOfContentWorld;   // the festival has no map to download
    if (!opening->isThere && opening->mayLoad && !isFestival) co_yield WorldMapMenu::Renew(opening->cityId, timeout);
    opening->city.GetDataAsync(
        [opening](const auto& world) { opening->world = world; }, [opening] { opening->hasFailed = true; }, 0, timeout,
        [opening](const ContentHandle& handle) { opening->download = handle; });
    co_yield Commands::WaitWhile([opening] {
        PopupManager::GetInstance().GetDownloadProgressBar()->UpdateHandle(opening->download);
        return !opening->world && !opening->hasFailed;
    });
    if (opening->hasFailed) timeout += longerTimeout;
}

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

void TitleTransition::Land() {
    Report(CityOpen);
    levelMapMenu->SetActivated(true);
    DataFramework::Get<ScreenObserver>()->SetCurrentSceneName("MenuScene");
    GetObject().Destroy();
    levelMapMenu->GetComponent<MapVisits>()->AfterFirstLoad();
}

void TitleTransition::StayOnTitle() {
    Report(FailureShown);
    isFlying = false;
    title->isInteractable = true;
    PopupManager& popups = PopupManager::GetInstance();
    popups.GetDownloadProgressBar()->Hide();
    popups.TransitionOut();
    popups.ShowServerUnreachablePU(ErrorCodes::addressableDownloadFailed);
}

}  // namespace Corvex
