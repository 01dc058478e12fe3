#pragma once

#include <memory>

#include "engine/core/Event.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace CommandLibrary {

// Runs commands one after another; whoever owns it updates it once a frame, or runs it on a component
// (Commands::RunOn). Copies are one and the same queue. It is a command too, and finishes whenever it is empty.
//
// Work that is no longer wanted is dropped with its queue, also from within: `queue = CommandQueue()`. An error of a
// command stops its queue for good.
class CommandQueue {
public:
    CommandQueue();
    CommandQueue(const CommandQueue&) = default;   // moving copies, too: no queue is ever left without its state
    CommandQueue& operator=(const CommandQueue&) = default;

    // Also from a command of this queue: what it adds follows within the same update.
    CommandQueue Enqueue(CommandList commands) const;
    CommandQueue Enqueue(Command auto... commands) const { return Enqueue(ListCommands(std::move(commands)...)); }

    bool Update(double deltaTime) const;          // true when nothing is left to run
    bool operator()(double& deltaTime) const;     // likewise, and leaves the time that was not used
    bool Process() const { return Update(0); }    // what needs no time
    void RunToEnd() const;                        // everything that only time holds up, at once
    Engine::Event<>& OnRunToEnd() const;

    bool Any() const;                             // a command is under way or waits
    bool IsDone() const;                          // what the last update returned
    bool GetPaused() const;
    void SetPaused(bool paused) const;            // the time of updates is dropped meanwhile
    double GetDeltaTimeAccumulation() const;      // time that the command under way has left over
    bool GetUpdating() const;

    bool operator==(const CommandQueue&) const = default;

private:
    struct State;

    std::shared_ptr<State> state;
};

}  // namespace CommandLibrary
