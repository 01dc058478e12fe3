#include "game/popups/framework/UiBlockingQueue.h"

#include "engine/scene/ComponentTypes.h"
#include "game/foundation/commands/EnumeratorCommandDelegateExtension.h"
#include "game/popups/framework/ILevelMap.h"
#include "game/widgets/input/DragDetector.h"

namespace Corvex::Popup {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::EnumeratorCommandDelegateExtension;
using Zuzivaz::DragDetector;

REGISTER_COMPONENT(UiBlockingQueue)

void UiBlockingQueue::Enqueue(CommandEnumerator commands) {
    waiting.push_back(std::move(commands));
    if (!runner.IsRunning()) runner = StartRoutine(RunAll());
}

Engine::Routine UiBlockingQueue::RunAll() {
    while (!waiting.empty()) {
        while (IsPrevented() || !levelMap) co_await Engine::NextFrame{};
        SetMapBlocked(true);
        CommandEnumerator commands = std::move(waiting.front());
        waiting.pop_front();
        co_await EnumeratorCommandDelegateExtension::RunOn(std::move(commands), *this);   // its error ends it alone
        co_await Engine::NextFrame{};
        SetMapBlocked(false);
    }
}

void UiBlockingQueue::Flush() {
    waiting.clear();
    StopAllRoutines();
    if (isMapBlocked) SetMapBlocked(false);
}

void UiBlockingQueue::AddBlocker(bool active, UiBlocker blocker) {
    if (active) {
        blockers.insert(blocker);
    } else {
        blockers.erase(blocker);
    }
}

bool UiBlockingQueue::IsPrevented() const { return !blockers.empty() || DragDetector::GetPreventDragging(); }

void UiBlockingQueue::SetMapBlocked(bool blocked) {
    isMapBlocked = blocked;
    if (levelMap) {
        levelMap->SetUiBlock(blocked, UiBlocker::UiBlockingCommands, "legacy");
    } else {
        DragDetector::SetActiveBlock(blocked, UiBlocker::UiBlockingCommands);   // the map has gone meanwhile
    }
}

}  // namespace Corvex::Popup
