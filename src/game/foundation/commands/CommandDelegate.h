#pragma once

#include <vector>

#include "engine/core/Generator.h"
#include "game/foundation/commands/Delegate.h"

namespace Engine {
class Routine;
}

namespace CommandLibrary {

class CommandDelegate;

// A coroutine that yields commands, which run one after another: `co_yield Commands::WaitForSeconds(1)`. To wait for one
// frame, use `co_yield nullptr`.
using CommandEnumerator = Engine::Generator<CommandDelegate>;

// A step of an animation or of any other sequence. It is called in each frame until it returns true. `deltaTime` is the
// available time in seconds. As long as the command isn't finished, it sets `deltaTime` to 0. When it has finished, it leaves
// the time that it hasn't used in `deltaTime`, so that the next command can start in the same frame.
//
// A command stores its own progress. If it is called again after it has finished, it starts from the beginning. It
// throws an exception if it can't continue.
class CommandDelegate : public Delegate<bool(double& deltaTime)> {
public:
    using Delegate::Delegate;
    CommandDelegate(CommandEnumerator commands);   // only runs once; later calls finish immediately
};

// A command with a result: `const bool isDone = co_yield command`.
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

// Puts commands of different types, such as lambdas and queues, into one list.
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
