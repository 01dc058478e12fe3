#include "game/foundation/commands/CommandBehaviour.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"
#include "game/foundation/commands/Commands.h"

namespace CommandLibrary {

REGISTER_COMPONENT(CommandBehaviour)

CommandQueue CommandBehaviour::Queue(CommandList commands) {
    const CommandQueue queue = CommandQueue().Enqueue(std::move(commands));
    AddQueue(queue);
    return queue;
}

void CommandBehaviour::AddQueue(const CommandQueue& queue) {
    if (std::ranges::find(queues, queue) == queues.end()) queues.push_back(queue);
}

void CommandBehaviour::RemoveQueue(const CommandQueue& queue) {
    std::ranges::replace(queues, std::optional(queue), std::nullopt);
}

void CommandBehaviour::Schedule(CommandList commands) { scheduler.Add(Commands::Sequence(std::move(commands))); }

// Runs all commands of this object in each frame. Commands may add and remove queues meanwhile.
void CommandBehaviour::OnUpdate() {
    const double deltaTime = Engine::Clock::GetDelta();
    std::erase(queues, std::nullopt);   // left behind by RemoveQueue()
    for (std::size_t i = 0; i < queues.size(); ++i) {
        const auto queue = queues[i];   // copies share their commands. A reference could dangle, because commands may add queues.
        if (queue) queue->Update(deltaTime);
    }
    scheduler.Update(deltaTime);
}

void CommandBehaviour::OnDestroy() {   // destroys the commands, because they may keep this component alive
    queues.clear();
    scheduler = {};
}

}  // namespace CommandLibrary
