#pragma once

#include "engine/scene/Routine.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace Engine {
class Component;
}

namespace CommandLibrary {

// Functions for coroutines that yield commands. Such a coroutine can also be used directly wherever a command is expected.
class EnumeratorCommandDelegateExtension {
public:
    static CommandDelegate Await(CommandEnumerator commands) { return std::move(commands); }
    static Engine::RunningRoutine RunOn(CommandEnumerator commands, Engine::Component& owner);
    static Engine::Routine WaitTillFinished(CommandEnumerator commands);
};

}  // namespace CommandLibrary
