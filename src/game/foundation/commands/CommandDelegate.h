#pragma once

#include <vector>

#include "engine/core/Generator.h"
#include "game/foundation/commands/Delegate.h"

namespace Engine {
class Routine;
}

namespace CommandLibrary {

class CommandDelegate;

// Commands that a coroutine yields one after another: `co_yield Commands::WaitForSeconds(1)`, or `co_yield nullptr` for
// a frame. Its code runs only while it is asked for the next one.
using CommandEnumerator = Engine::Generator<CommandDelegate>;

// One step of what happens on screen. It is called with the seconds that it may use, returns whether it has finished,
// and leaves there what it did not use, so that the next one goes on within the same frame. One that goes on leaves
// nothing.
//
// It keeps its own progress, begins anew after it has finished, and says by an exception that it can't go on.
class CommandDelegate : public Delegate<bool(double& deltaTime)> {
public:
    using Delegate::Delegate;
    CommandDelegate(CommandEnumerator commands);   // runs them once
};

// One that tells at its end how it went: `const bool isDone = co_yield command`.
class CommandWithAnswer {
public:
    CommandWithAnswer(CommandDelegate command, std::shared_ptr<const bool> answer)
        : command(std::move(command)), answer(std::move(answer)) {}

    operator CommandDelegate() const { return command; }
    bool GetAnswer() const { return *answer; }

private:
    CommandDelegate command;
    std::shared_ptr<const bool> answer;
};

template <class T>
concept Command = std::convertible_to<T, CommandDelegate>;

using CommandList = std::vector<CommandDelegate>;

CommandList ListCommands(Command auto... commands) {
    CommandList list;
    list.reserve(sizeof...(commands));
    (list.push_back(std::move(commands)), ...);
    return list;
}

using CommandDo = Delegate<void()>;
using CommandCondition = Delegate<bool()>;
using CommandFactory = Delegate<CommandDelegate()>;
using CommandRoutine = Delegate<CommandEnumerator()>;
using CommandDuration = Delegate<void(double t)>;
using CommandEase = Delegate<double(double t)>;

}  // namespace CommandLibrary
