#include "game/foundation/commands/CommandQueueExtension.h"

#include "engine/core/Clock.h"
#include "engine/scene/Component.h"

namespace CommandLibrary {
namespace {

// Runs the queue until it is empty. `getDeltaTime` returns the time since the last frame. This is either the game's time, which can
// be slowed down or sped up, or the real time.
Engine::Routine UpdateEachFrame(CommandQueue queue, double (*getDeltaTime)()) {
    bool isDone = false;
    while (!isDone) {
        isDone = queue.Update(getDeltaTime());
        co_await Engine::NextFrame{};
    }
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
