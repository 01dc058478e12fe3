#include "game/maps/MapEvents.h"

#include "engine/scene/ComponentTypes.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/TimeLogger.h"
#include "game/maps/LevelMapBehaviour.h"
#include "game/maps/Patience.h"
#include "game/popups/framework/PopupManager.h"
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
