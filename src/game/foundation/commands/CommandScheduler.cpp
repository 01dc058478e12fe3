#include "game/foundation/commands/CommandScheduler.h"

#include "game/foundation/commands/ArgumentChecks.h"

namespace CommandLibrary {

void CommandScheduler::Add(CommandDelegate command) {
    CheckArgumentNonNull(command, "command");
    queues->push_back(CommandQueue().Enqueue(std::move(command)));
}

// Called in each frame. Continues commands that run at the same time, such as animations. Each of them has its own queue. Removes
// those that have finished.
void CommandScheduler::Update(double deltaTime) {
    if (deltaTime < 0) ThrowArgumentOutOfRange("deltaTime", deltaTime, "deltaTime is expected to be positive.");
    if (isPaused) return;
    const auto currentQueues = queues;   // keeps the list alive, because a command may destroy the scheduler
    for (auto queue = currentQueues->begin(); queue != currentQueues->end();) {
        // Read this before the update. So if the last command adds another one, that only starts in the next frame.
        const auto next = std::next(queue);
        const bool isDone = queue->Update(deltaTime);
        if (isDone) currentQueues->erase(queue);
        queue = next;
    }
}

}  // namespace CommandLibrary
