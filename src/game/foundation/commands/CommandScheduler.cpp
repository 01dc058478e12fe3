#include "game/foundation/commands/CommandScheduler.h"

#include "game/foundation/commands/ArgumentChecks.h"

namespace CommandLibrary {

void CommandScheduler::Add(CommandDelegate command) {
    CheckArgumentNonNull(command, "command");
    queues->push_back(CommandQueue().Enqueue(std::move(command)));
}

// Runs all commands for `deltaTime` seconds, and removes those that have finished.
void CommandScheduler::Update(double deltaTime) {
    if (deltaTime < 0) ThrowArgumentOutOfRange("deltaTime", deltaTime, "deltaTime is expected to be positive.");
    if (isPaused) return;
    const auto present = queues;   // keeps the list alive, because a command may destroy the scheduler
    for (auto queue = present->begin(); queue != present->end();) {
        // Read this before the update. So if the last command adds another one, that only starts in the next frame.
        const auto next = std::next(queue);
        const bool isDone = queue->Update(deltaTime);
        if (isDone) present->erase(queue);
        queue = next;
    }
}

}  // namespace CommandLibrary
