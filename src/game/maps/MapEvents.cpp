#include "game/maps/MapEvents.h"

#include "engine/scene/ComponentTypes.h"
#include "game/analytics/hub/ScreenObserver.h"
#include "game/backend/GameConfigLoader.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/content/RuntimeAddressables.h"
#include "game/content/ZuzivazAddressableManager.h"
#include "game/events/BattlePassManager.h"
#include "game/events/EventsOnMap.h"
#include "game/events/TriggerManager.h"
#include "game/events/WelcomeWagonManager.h"
#include "game/events/tilesets/PopupTileSetSelection.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/hub/MainThreadDispatcher.h"
#include "game/foundation/logging/TimeLogger.h"
#include "game/maps/Calm.h"
#include "game/maps/DogOnMap.h"
#include "game/maps/LevelEntry.h"
#include "game/maps/LevelMapBehaviour.h"
#include "game/maps/MapTutorials.h"
#include "game/maps/Patience.h"
#include "game/maps/world/WorldMapMenu.h"
#include "game/menu/BottomUi.h"
#include "game/popups/framework/AutoPopupManager.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/messages/PopupExperimentReload.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/tournaments/LeaderboardBehaviour.h"
#include "game/tournaments/mini/MiniTournamentManager.h"
#include "game/tutorials/FTUEManager.h"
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

struct Turn {
    const char* name;
    CommandEnumerator (*show)(LevelMapBehaviour& map);
    Calm::CanWait canWait = nullptr;
};

// A lesson may lead from the map into a level. Then what else there is waits for his return.
bool HasLeftForLevel() { return GetPlayer().GetProgress().GetTileSetEvent().IsInLevel(); }

template <class Manager, CommandEnumerator (Manager::*show)()>
CommandEnumerator Ask(LevelMapBehaviour&) { return (*DataFramework::Get<Manager>().*show)(); }

template <CommandEnumerator (*show)()>
CommandEnumerator Ask(LevelMapBehaviour&) { return show(); }

CommandEnumerator TriggerWelcomeWagon(LevelMapBehaviour&) {
    return DataFramework::Get<WelcomeWagonManager>()->TryTriggerWelcomeWagon(false);
}
CommandEnumerator TriggerForeground(LevelMapBehaviour&) {
    return DataFramework::Get<TriggerManager>()->QueueForegroundTrigger(false);
}
CommandEnumerator ShowReachedGoals(LevelMapBehaviour&) {
    return DataFramework::Get<TriggerManager>()->GetMicroEventsManager().ShowPossibleCompleteGoals();
}
CommandEnumerator ClaimDog(LevelMapBehaviour& map) { return map.GetComponent<DogOnMap>()->ClaimReachedDog(); }

CommandEnumerator MakeMiniTournamentAvailable(LevelMapBehaviour& map) {
    return DataFramework::Get<MiniTournamentManager>()->CanMakeAvailable(map.IsLevelMapReady());
}

// A tutorial, or else the popups that open by themselves.
CommandEnumerator StartTutorialOrPopups(LevelMapBehaviour& map) {
    if (const auto tutorial = MapTutorials::ChooseAtStart(map)) {
        co_yield MapTutorials::Run(tutorial, map);
    } else {
        co_yield PopupManager::GetInstance().GetAutoPopupManager()->AutoPopupCommands(
            AutoPopupLogic::AutoPopupStartCondition::AfterAppStart);
    }
}

constexpr Turn firstTurns[] = {
    {"ShowTilesetSelection", Ask<&Zuzivaz::PopupTileSetSelection::ShowIfOffered>},
    {"TryTriggerWelcomeWagon", TriggerWelcomeWagon},
    {"AttemptComeback", Ask<&EventsOnMap::AttemptComeback>},
    {"ClaimDogChallenge", ClaimDog},
    {"ShowPusWhenAllowed", Ask<LeaderboardBehaviour, &LeaderboardBehaviour::ShowPusWhenAllowed>, News::Tournaments},
    {"AutoPopupCommands", StartTutorialOrPopups},
    {"CheckNewBattlePass", Ask<BattlePassManager, &BattlePassManager::CheckNewBattlePass>, News::CityPass},
    {"BeginPiggySale", Ask<&EventsOnMap::BeginPiggySale>},
    {"CheckForPiggySale", Ask<&EventsOnMap::CheckForPiggySale>, News::Always},
    {"TryShowStreakEvent", Ask<&EventsOnMap::TryShowStreakEvent>, News::Tower},
    {"TryShowSuperBoosterEvent", Ask<&EventsOnMap::TryShowSuperBoosterEvent>, News::SuperBooster},
    {"MakeMiniTournamentAvailable", MakeMiniTournamentAvailable, News::Regatta},
    {"ShowReachedGoals", ShowReachedGoals},
    {"QueueForegroundTrigger", TriggerForeground, News::Always},
    {"TryToShowSurvey", Ask<&EventsOnMap::TryToShowSurvey>, News::Always},
    {"TuneLevels", Ask<&EventsOnMap::TuneLevels>},
};

constexpr Turn laterTurns[] = {
    {"TryTriggerWelcomeWagon", TriggerWelcomeWagon},
    {"AttemptComeback", Ask<&EventsOnMap::AttemptComeback>},
    {"TryShowStreakEvent", Ask<&EventsOnMap::TryShowStreakEvent>, News::Tower},
    {"TryShowSuperBoosterEvent", Ask<&EventsOnMap::TryShowSuperBoosterEvent>, News::SuperBooster},
    {"QueueForegroundTrigger", TriggerForeground, News::Always},
    {"MakeMiniTournamentAvailable", MakeMiniTournamentAvailable, News::Regatta},
};

CommandDelegate Take(const Turn& turn, LevelMapBehaviour& map) {
    return WithPatience(turn.name, [&turn, &map] { return CommandDelegate(turn.show(map)); });
}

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
    if (hasFocus && !FTUEManager::GetInstance()->IsRunning()) RefreshEvents();
}

// --- The first time

void MapEvents::AfterFirstLoad() {
    TimeLogger::LogStart("LevelMapBehaviour.FirstLoad Start");
    GetMap().SetInBlockingQueue(true);
    Commands::RunOn(FirstLoadCommands(), PopupManager::GetInstance());
}

CommandEnumerator MapEvents::FirstLoadCommands() {
    GetMap().ShowUI();
    DataFramework::Get<LeaderboardBehaviour>()->allowUpdate = true;
    DataFramework::Get<TriggerManager>()->RefreshAvailable();
    co_yield WithPatience("TransitionOut",
                          [] { return CommandDelegate(PopupManager::GetInstance().WaitForTransitionOut()); });
    DataFramework::Get<Zuzivaz::ButtonBlockManager>()->UnBlockButtons();
    co_yield Commands::WaitForFrames(1);
    const Calm calm;
    for (const Turn& turn : firstTurns) {
        if (HasLeftForLevel()) break;
        const bool isElsewhere = !GetMap().IsMapPageSelected();   // a lesson has led him to another page
        if (isElsewhere) tryShowEventsOnNextScrollIn = true;
        if (!calm.HasRoomFor(turn.canWait) || (isElsewhere && turn.canWait && turn.canWait())) continue;
        TimeLogger::Log(std::string("LevelMapBehaviour.FirstLoad ") + turn.name);
        co_yield Take(turn, GetMap());
    }
    GetMap().SetInBlockingQueue(false);
    DragDetector::SetActiveBlock(false, UiBlocker::GameNotEntered);
    TimeLogger::LogEnd("LevelMapBehaviour.FirstLoad End ");
}

void MapEvents::LevelMapEntered() {
    GetMap().ShowUI();
    const auto enter = [this] {
        if (!GetMap().IsInBlockingQueue()) DragDetector::SetActiveBlock(false, UiBlocker::WorldMap);
    };
    Commands::RunOn(Commands::Sequence(Commands::WaitForFrames(5), PopupManager::GetInstance().WaitForTransitionOut(),
                                       Commands::Do(enter)),
                    *this);
}

// --- Later

bool MapEvents::CanShowEvents() const {
    return !GetMap().IsInBlockingQueue() && GetMap().IsActivated() && !WorldMapMenu::IsActive() &&
           DataFramework::Get<ScreenObserver>()->GetCurrentSceneName() == "MenuScene";
}

void MapEvents::TryShowEvents(bool force) {
    if (!force && !(GetMap().IsMapPageSelected() && tryShowEventsOnNextScrollIn)) return;
    tryShowEventsOnNextScrollIn = false;
    if (!CanShowEvents()) return;
    GetMap().SetInBlockingQueue(true);
    Commands::RunOn(ShowEvents(), PopupManager::GetInstance());
}

CommandEnumerator MapEvents::ShowEvents() {
    const Calm calm;
    for (const Turn& turn : laterTurns) {
        if (calm.HasRoomFor(turn.canWait)) co_yield Take(turn, GetMap());
    }
    GetMap().SetInBlockingQueue(false);
}

void MapEvents::RefreshEvents() {
    if (PopupManager::IsNull() || PopupManager::GetInstance().HasOpenPu() || !GetObject().IsActive()) return;
    if (GetMap().IsMapPageSelected()) return TryShowEvents(true);
    tryShowEventsOnNextScrollIn = CanShowEvents();
}

// --- Newer content

void MapEvents::OnServerConfigurationLoaded() {
    Commands::RunOn(TryReloadCity(), *DataFramework::Get<MainThreadDispatcher>());
}

// The player has come further on another device: the world map shows how far.
void MapEvents::OnDifferentWorldProgressLoaded() {
    if (!GetObject().IsActive() || !GetMap().IsActivated()) return;
    if (const auto& bar = BottomUi::GetInstance()) bar->SelectElement(BottomUi::mapPage, 0.1);
    ProgressStruct loaded;
    loaded.didLoadDifferentProgress = true;
    GetMap().SetInBlockingQueue(true);
    GetMap().CloseCityMap(loaded, false, [map = Engine::Handle(&GetMap())] {
        if (map) map->SetInBlockingQueue(false);
    });
}

CommandEnumerator MapEvents::TryReloadCity() {
    LevelMapBehaviour& map = GetMap();
    if (!map.GetObject().IsActive() || map.IsEOC() || GetComponent<LevelEntry>()->levelIndex || map.IsReloadingCity()) co_return;
    co_yield EventsOnMap::ChooseCities();
    const auto content = DataFramework::Get<ZuzivazAddressableManager>();
    content->ClearCitiesCache();
    map.SetReloadingCity(true);
    content->StartCheckForCatalogUpdates();
    co_yield WithPatience("CatalogUpdate", [content] {
        return Commands::WaitWhile([content] { return content->IsCheckingForUpdates(); });
    }, longestCheck);
    const std::string city = GetConfiguration().GetSelectedCityName();
    const ContentHandle size = content->GetGetDownloadSizeHandle(CityAddressable(city));
    co_yield Commands::WaitWhile([size] { return !size.IsDone(); });
    map.SetReloadingCity(false);
    if (!size.HasSucceeded() || size.GetResult<std::int64_t>() < 1) co_return;

    // Levels answer again however the question is closed.
    map.SetReloadingCity(true);
    Zuzivaz::PopupExperimentReloadData data(&map);
    data.onClose = data.onUnopenable = [self = Engine::Handle(&map)] {
        if (self) self->SetReloadingCity(false);
    };
    PopupManager::GetInstance().ShowPU<Zuzivaz::PopupExperimentReload>(Popup::OpenFlags::None, data);
}

}  // namespace Corvex
