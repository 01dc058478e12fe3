#include "game/popups/framework/UiBlockingQueue.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "game/foundation/commands/Attention.h"
#include "game/foundation/commands/Commands.h"
#include "game/popups/framework/ILevelMap.h"
#include "game/popups/framework/ReleaseMapWhileWaiting.h"
#include "game/widgets/input/DragDetector.h"

namespace Corvex::Popup {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using Zuzivaz::DragDetector;

REGISTER_COMPONENT(UiBlockingQueue)

// Runs the commands on the level map as soon as the player isn't busy. A name prevents that the same commands are queued twice.
void UiBlockingQueue::Enqueue(CommandEnumerator commands, std::string name) {
    const bool isWaiting = std::ranges::find(waiting, name, &Sequence::name) != waiting.end();
    const bool isDuplicate = !name.empty() && (isWaiting || name == running);
    if (isDuplicate) return;
    waiting.push_back({std::move(name), std::move(commands)});
    if (!runner.IsRunning()) runner = StartRoutine(RunAll());
}

bool UiBlockingQueue::CanRun() const { return !DragDetector::GetPreventDragging() && Attention::IfPlayerIsFree(); }

// Shows what is waiting for the player on the level map, such as gifts, one after another. Each starts as soon as the player isn't
// busy. Meanwhile, the map is locked (it ignores touches), so that the player sees everything.
Engine::Routine UiBlockingQueue::RunAll() {
    while (!waiting.empty()) {
        while (!CanRun()) co_await Engine::NextFrame{};
        // The map is locked as long as the token from Lock() exists. `attention` holds this token, and releases it early if the
        // player starts something else, such as a level.
        const Attention attention = Attention::IfPlayerIsFree();
        attention.KeepUntilOver(levelMap->Lock());

        Sequence next = std::move(waiting.front());
        waiting.pop_front();
        running = std::move(next.name);
        // ReleaseMapWhileWaiting() runs the commands. If they show nothing for a second, for example because they wait for the
        // server, it also releases the token early.
        co_await Commands::RunOn(ReleaseMapWhileWaiting(std::move(next.commands), attention), *this);
        running.clear();
        attention.ReleaseTokens();   // unlocks the map, if it is still locked
        co_await Engine::NextFrame{};
    }
}

void UiBlockingQueue::Flush() {
    waiting.clear();
    running.clear();
    StopAllRoutines();
}

}  // namespace Corvex::Popup
