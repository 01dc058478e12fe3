#pragma once

#include "engine/scene/Routine.h"
#include "game/foundation/commands/CommandQueue.h"

namespace Engine {
class Component;
}

namespace CommandLibrary {

// Runs a queue as a routine, which ends a frame after the queue is done, or with its owner.
class CommandQueueExtension {
public:
    static Engine::RunningRoutine RunOn(CommandQueue queue, Engine::Component& owner);
    static Engine::RunningRoutine RunOnUnscaled(CommandQueue queue, Engine::Component& owner);

    // Not started yet: another routine can wait for it.
    static Engine::Routine WaitTillFinished(CommandQueue queue);
    static Engine::Routine WaitTillFinishedUnscaled(CommandQueue queue);   // whatever the time scale is
};

}  // namespace CommandLibrary
