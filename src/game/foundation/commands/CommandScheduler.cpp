#include "game/foundation/commands/CommandScheduler.h"

#include "game/foundation/commands/ArgumentChecks.h"

namespace CommandLibrary {

void CommandScheduler::Add(CommandDelegate command) {
    CheckArgumentNonNull(command, "command");
    queues->push_back(CommandQueue().Enqueue(std::move(command)));
}

void CommandScheduler::Update(double deltaTime) {
    if (deltaTime < 0) ThrowArgumentOutOfRange("deltaTime", deltaTime, "deltaTime is expected to be positive.");
    if (isPaused) return;
    const auto present = queues;   // keeps the list alive, because a command may destroy the scheduler
    for (auto at = present->begin(); at != present->end();) {
        const auto next = std::next(at);
        if (at->Update(deltaTime)) present->erase(at);
        at = next;
    }
}

}  // namespace CommandLibrary
