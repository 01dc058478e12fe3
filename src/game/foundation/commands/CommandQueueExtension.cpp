#include "game/foundation/commands/CommandQueueExtension.h"

#include "engine/core/Clock.h"
#include "engine/scene/Component.h"

namespace CommandLibrary {
namespace {

Engine::Routine UpdateEachFrame(CommandQueue queue, double (*getDeltaTime)()) {
    for (bool isDone = false; !isDone; co_await Engine::NextFrame{}) isDone = queue.Update(getDeltaTime());
}

}  // namespace

Engine::RunningRoutine CommandQueueExtension::RunOn(CommandQueue queue, Engine::Component& owner) {
    return owner.StartRoutine(WaitTillFinished(queue));
}

Engine::RunningRoutine CommandQueueExtension::RunOnUnscaled(CommandQueue queue, Engine::Component& owner) {
    return owner.StartRoutine(WaitTillFinishedUnscaled(queue));
}

Engine::Routine CommandQueueExtension::WaitTillFinished(CommandQueue queue) {
    return UpdateEachFrame(queue, &Engine::Clock::GetDelta);
}

Engine::Routine CommandQueueExtension::WaitTillFinishedUnscaled(CommandQueue queue) {
    return UpdateEachFrame(queue, &Engine::Clock::GetUnscaledDelta);
}

}  // namespace CommandLibrary
