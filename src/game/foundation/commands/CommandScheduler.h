#pragma once

#include <list>
#include <memory>

#include "game/foundation/commands/CommandQueue.h"

namespace CommandLibrary {

// Runs commands in parallel, and removes each one when it has finished.
class CommandScheduler {
public:
    void Add(CommandDelegate command);
    void Update(double deltaTime);

    bool GetPaused() const { return isPaused; }
    void SetPaused(bool paused) { isPaused = paused; }

private:
    using Queues = std::list<CommandQueue>;

    std::shared_ptr<Queues> queues = std::make_shared<Queues>();
    bool isPaused = false;
};

}  // namespace CommandLibrary
