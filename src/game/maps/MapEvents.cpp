#include "game/maps/MapEvents.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/World.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/content/RuntimeAddressables.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/TimeLogger.h"
#include "game/maps/LevelMapBehaviour.h"
#include "game/maps/Patience.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/widgets/input/ButtonBlockManager.h"
#include "game/widgets/input/DragDetector.h"

namespace Corvex {

using CommandLibrary::CommandDelegate;
using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using Popup::PopupManager;
using Popup::UiBlocker;

REGISTER_COMPONENT(MapEvents)

LevelMapBehaviour& MapEvents::GetMap() const { return *GetComponent<LevelMapBehaviour>(); }

// Until the title screen opens the map.
void MapEvents::OnStart() {
    if (!GetMap().GetWorldData()) OpenCurrentCity();
}

void MapEvents::OpenCurrentCity() { Commands::RunOn(Open(), PopupManager::GetInstance()); }

CommandEnumerator MapEvents::Open() {
    co_yield PopupManager::GetInstance().WaitForTransitionIn(Popup::TransitionType::Plane);
    if (const auto title = Engine::World::Get().FindByTag("TitleParent")) title->SetActive(false);
    UserDataBehaviour& player = *DataFramework::Get<UserDataBehaviour>();
    player.GetNonPersistent().SetSelectedWorldId(player.GetProgress().GetCurrentWorld().GetWorldId());
    const auto world = std::make_shared<LevelMapBehaviour::WorldRef>();
    RuntimeCityAddressable(DataFramework::Get<GameConfigBehaviour>()->GetGameConfiguration()->GetSelectedCityName())
        .GetDataAsync([world](const auto& data) { *world = data; }, [] {});
    co_yield Commands::WaitWhile([world] { return !*world; });
    GetMap().SetWorldData(*world);
    co_yield Commands::WaitWhile([this] { return GetMap().IsLoading(); });
    GetMap().SetActivated(true);
    GetMap().AfterFirstLoad();
}

void MapEvents::AfterFirstLoad() {
    TimeLogger::LogStart("LevelMapBehaviour.FirstLoad Start");
    Commands::RunOn(FirstLoadCommands(), PopupManager::GetInstance());
}

CommandEnumerator MapEvents::FirstLoadCommands() {
    GetMap().SetInBlockingQueue(true);
    GetMap().ShowUI();
    co_yield WithPatience("TransitionOut",
                          [] { return CommandDelegate(PopupManager::GetInstance().WaitForTransitionOut()); });
    DataFramework::Get<Zuzivaz::ButtonBlockManager>()->UnBlockButtons();
    GetMap().SetInBlockingQueue(false);
    Zuzivaz::DragDetector::SetActiveBlock(false, UiBlocker::GameNotEntered);
    TimeLogger::LogEnd("LevelMapBehaviour.FirstLoad End ");
}

void MapEvents::LevelMapEntered() {
    GetMap().ShowUI();
    const auto enter = [this] {
        if (!GetMap().IsInBlockingQueue()) Zuzivaz::DragDetector::SetActiveBlock(false, UiBlocker::WorldMap);
    };
    Commands::RunOn(Commands::Sequence(Commands::WaitForFrames(5), PopupManager::GetInstance().WaitForTransitionOut(),
                                       Commands::Do(enter)),
                    *this);
}

void MapEvents::TryShowEvents(bool) {}

}  // namespace Corvex
