#pragma once

#include <memory>

#include "engine/core/Event.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace CommandLibrary {

// Runs commands one after another. Either call Update() once per frame, or run the queue on a component with
// Commands::RunOn(). Copies share the same commands. A queue can also be used as a command, which finishes when the
// queue is empty.
//
// To cancel the remaining commands, replace the queue: `queue = CommandQueue()`. Commands can even do this
// with the queue that runs them. If a command throws an exception, the queue stops and can't be used again.
class CommandQueue {
public:
    CommandQueue();
    CommandQueue(const CommandQueue&) = default;   // there's no move constructor, so `state` is never null
    CommandQueue& operator=(const CommandQueue&) = default;

    // A command may add commands to its own queue. The added commands start in the same update.
    CommandQueue Enqueue(CommandList commands) const;
    CommandQueue Enqueue(Command auto... commands) const { return Enqueue(ListCommands(std::move(commands)...)); }

    bool Update(double deltaTime) const;          // true if the queue is empty
    bool operator()(double& deltaTime) const;     // like Update(), but leaves the unused time in `deltaTime`
    bool Process() const { return Update(0); }    // runs commands that need no time
    void RunToEnd() const;                        // skips all waits for time; stops at a wait for frames or for a condition
    Engine::Event<>& OnRunToEnd() const;

    bool Any() const;                             // true if a command is running or waiting
    bool IsDone() const;                          // true if the queue was empty after the last update
    bool GetPaused() const;
    void SetPaused(bool paused) const;            // a paused queue ignores updates, and later continues where it stopped
    double GetDeltaTimeAccumulation() const;      // time that the current command hasn't used yet
    bool GetUpdating() const;

    bool operator==(const CommandQueue&) const = default;

private:
    struct State;

    std::shared_ptr<State> state;
};

}  // namespace CommandLibrary
