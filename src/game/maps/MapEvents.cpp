#include "game/maps/MapEvents.h"

#include "engine/scene/ComponentTypes.h"
#include "game/analytics/hub/ScreenObserver.h"
#include "game/backend/GameConfigLoader.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/content/RuntimeAddressables.h"
#include "game/content/ZuzivazAddressableManager.h"
#include "game/events/EventsOnMap.h"
#include "game/events/TriggerManager.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/hub/MainThreadDispatcher.h"
#include "game/foundation/logging/TimeLogger.h"
#include "game/maps/LevelEntry.h"
#include "game/maps/LevelMapBehaviour.h"
#include "game/maps/MapTurns.h"
#include "game/maps/Patience.h"
#include "game/maps/world/WorldMapMenu.h"
#include "game/menu/BottomUi.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/messages/PopupExperimentReload.h"
#include "game/state/events/TileSetEventSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/tournaments/LeaderboardBehaviour.h"
#include "game/widgets/input/ButtonBlockManager.h"
#include "game/widgets/input/DragDetector.h"

namespace Corvex {

using CommandLibrary::CommandDelegate;
using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using Popup::PopupManager;
using Popup::UiBlocker;
using Zuzivaz::DragDetector;

REGISTER_COMPONENT(MapEvents)

namespace {

constexpr double longestCheck = 2;   // seconds for newer content; what comes later is found after the next level

CommandDelegate TakeWithPatience(const char* name, CommandLibrary::CommandFactory show) { return WithPatience(name, std::move(show)); }

}  // namespace

LevelMapBehaviour& MapEvents::GetMap() const { return *GetComponent<LevelMapBehaviour>(); }

void MapEvents::OnCreate() {
    DataFramework::Get<GameConfigLoader>()->serverConfigurationsLoaded.Add(this, &MapEvents::OnServerConfigurationLoaded);
    GetPlayer().GetCloudSync().differentMaxWorldProgressLoaded.Add(
        this, &MapEvents::OnDifferentWorldProgressLoaded);
    DataFramework::Get<TriggerManager>()->GetMicroEventsManager().mapPageWanted.Add(*this, [] {
        if (const auto& bar = BottomUi::GetInstance()) bar->SelectElement(BottomUi::mapPage, 0.5);
    });
}

void MapEvents::OnFocus(bool hasFocus) {
    if (hasFocus) TryShowEvents(true);
}

// --- The first time

void MapEvents::AfterFirstLoad() {
    TimeLogger::LogStart("LevelMapBehaviour.FirstLoad Start");
    Commands::RunOn(FirstLoadCommands(std::make_shared<MapVisit>(GetMap(), MapOccasion::FirstLoad)), PopupManager::GetInstance());
}

CommandEnumerator MapEvents::FirstLoadCommands(std::shared_ptr<MapVisit> visit) {
    GetMap().ShowUI();
    DataFramework::Get<LeaderboardBehaviour>()->allowUpdate = true;
    DataFramework::Get<TriggerManager>()->RefreshAvailable();
    co_yield WithPatience("TransitionOut",
                          [] { return CommandDelegate(PopupManager::GetInstance().WaitForTransitionOut()); });
    DataFramework::Get<Zuzivaz::ButtonBlockManager>()->UnBlockButtons();
    co_yield Commands::WaitForFrames(1);
    co_yield MapTurns::Take(visit, TakeWithPatience);
    DragDetector::SetActiveBlock(false, UiBlocker::GameNotEntered);
    TimeLogger::LogEnd("LevelMapBehaviour.FirstLoad End ");
}

void MapEvents::LevelMapEntered() {
    GetMap().ShowUI();
    const auto enter = [this] {
        if (!GetMap().IsLocked()) DragDetector::SetActiveBlock(false, UiBlocker::WorldMap);
    };
    Commands::RunOn(Commands::Sequence(Commands::WaitForFrames(5), PopupManager::GetInstance().WaitForTransitionOut(),
                                       Commands::Do(enter)),
                    *this);
}

// --- Later

bool MapEvents::CanShowEvents() const {
    return GetMap().IsFree() && !GetMap().IsLocked() && !GetMap().HasTurns() && !WorldMapMenu::IsActive() &&
           DataFramework::Get<ScreenObserver>()->GetCurrentSceneName() == "MenuScene";
}

// As soon as the map is free: he may look at something else, or be on his way elsewhere.
void MapEvents::TryShowEvents(bool force) {
    areEventsDue |= force;
    if (!areEventsDue || !CanShowEvents()) return;
    areEventsDue = false;
    Commands::RunOn(MapTurns::Take(std::make_shared<MapVisit>(GetMap(), MapOccasion::Later), TakeWithPatience),
                    PopupManager::GetInstance());
}

// --- Newer content

void MapEvents::CheckContentAhead() {
    isCheckedAhead = true;
    DataFramework::Get<ZuzivazAddressableManager>()->StartCheckForCatalogUpdates();
}

void MapEvents::OnServerConfigurationLoaded() {
    Commands::RunOn(TryReloadCity(), *DataFramework::Get<MainThreadDispatcher>());
}

// The player has come further on another device: the world map shows how far.
void MapEvents::OnDifferentWorldProgressLoaded() {
    if (!GetObject().IsActive() || !GetMap().IsActivated()) return;
    if (const auto& bar = BottomUi::GetInstance()) bar->SelectElement(BottomUi::mapPage, 0.1);
    ProgressStruct loaded;
    loaded.didLoadDifferentProgress = true;
    GetMap().CloseCityMap(loaded, false, [lock = GetMap().Lock()] {});
}

CommandEnumerator MapEvents::TryReloadCity() {
    LevelMapBehaviour& map = GetMap();
    const bool isOnMap = map.GetObject().IsActive() && !map.IsEOC() && !GetComponent<LevelEntry>()->levelIndex;
    if (!isOnMap || map.IsReloadingCity() || reload.IsHeld()) co_return;
    const CommandLibrary::Token hold = reload.Hold();
    co_yield EventsOnMap::ChooseCities();
    const auto content = DataFramework::Get<ZuzivazAddressableManager>();
    content->ClearCitiesCache();
    if (!std::exchange(isCheckedAhead, false)) content->StartCheckForCatalogUpdates();
    co_yield WithPatience("CatalogUpdate", [content] {
        return Commands::WaitWhile([content] { return content->IsCheckingForUpdates(); });
    }, longestCheck);
    const std::string city = GetConfiguration().GetSelectedCityName();
    const ContentHandle size = content->GetGetDownloadSizeHandle(CityAddressable(city));
    co_yield Commands::WaitWhile([size] { return !size.IsDone(); });
    const bool isNew = size.HasSucceeded() && size.GetResult<std::int64_t>() > 0;
    if (isNew) co_yield PopupManager::GetInstance().ShowUnasked<Zuzivaz::PopupExperimentReload>(Zuzivaz::PopupExperimentReloadData(&map));
}

}  // namespace Corvex
