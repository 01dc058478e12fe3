#include "game/popups/framework/UiBlockingQueue.h"

#include "engine/scene/ComponentTypes.h"
#include "game/foundation/commands/Commands.h"
#include "game/popups/framework/GiveWay.h"
#include "game/popups/framework/ILevelMap.h"
#include "game/widgets/input/DragDetector.h"

namespace Corvex::Popup {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using Zuzivaz::DragDetector;

REGISTER_COMPONENT(UiBlockingQueue)

void UiBlockingQueue::Enqueue(CommandEnumerator commands) {
    waiting.push_back(std::move(commands));
    if (!runner.IsRunning()) runner = StartRoutine(RunAll());
}

bool UiBlockingQueue::CanRun() const { return levelMap && levelMap->IsFree() && !DragDetector::GetPreventDragging(); }

Engine::Routine UiBlockingQueue::RunAll() {
    while (!waiting.empty()) {
        while (!CanRun()) co_await Engine::NextFrame{};
        const auto lock = std::make_shared<CommandLibrary::Token>(levelMap->Lock());
        CommandEnumerator commands = std::move(waiting.front());
        waiting.pop_front();
        co_await Commands::RunOn(GiveWay(std::move(commands), [lock] { *lock = nullptr; }), *this);   // its error ends it alone
        *lock = nullptr;
        co_await Engine::NextFrame{};
    }
}

void UiBlockingQueue::Flush() {
    waiting.clear();
    StopAllRoutines();
}

}  // namespace Corvex::Popup
