#pragma once

#include "engine/scene/Routine.h"
#include "game/foundation/commands/CommandQueue.h"

namespace Engine {
class Component;
}

namespace CommandLibrary {

// Runs a queue as a routine. The routine ends one frame after the queue is empty, or when its owner is destroyed.
class CommandQueueExtension {
public:
    static Engine::RunningRoutine RunOn(CommandQueue queue, Engine::Component& owner);
    static Engine::RunningRoutine RunOnUnscaled(CommandQueue queue, Engine::Component& owner);

    // Return a routine that hasn't started, so that another routine can wait for it.
    static Engine::Routine WaitTillFinished(CommandQueue queue);
    static Engine::Routine WaitTillFinishedUnscaled(CommandQueue queue);   // ignores the time scale
};

}  // namespace CommandLibrary
