#include "game/foundation/commands/EnumeratorCommandDelegateExtension.h"

#include "game/foundation/commands/Commands.h"

namespace CommandLibrary {

Engine::RunningRoutine EnumeratorCommandDelegateExtension::RunOn(CommandEnumerator commands, Engine::Component& owner) {
    return Commands::RunOn(std::move(commands), owner);
}

Engine::Routine EnumeratorCommandDelegateExtension::WaitTillFinished(CommandEnumerator commands) {
    return Commands::WaitTillFinished(std::move(commands));
}

}  // namespace CommandLibrary
