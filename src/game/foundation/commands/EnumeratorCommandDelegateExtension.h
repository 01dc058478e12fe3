#pragma once

#include "engine/scene/Routine.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace Engine {
class Component;
}

namespace CommandLibrary {

// What can be done with a coroutine that yields commands. Where a command is wanted, it can also be given as it is.
class EnumeratorCommandDelegateExtension {
public:
    static CommandDelegate Await(CommandEnumerator commands) { return std::move(commands); }
    static Engine::RunningRoutine RunOn(CommandEnumerator commands, Engine::Component& owner);
    static Engine::Routine WaitTillFinished(CommandEnumerator commands);
};

}  // namespace CommandLibrary
