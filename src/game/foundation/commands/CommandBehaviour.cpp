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

// Called in each frame. Continues the commands of this object, such as its animations. The commands of a queue run one after
// another, and those in `scheduler` run at the same time.
void CommandBehaviour::OnUpdate() {
    const double deltaTime = Engine::Clock::GetDelta();
    std::erase(queues, std::nullopt);   // left behind by RemoveQueue()
    for (std::size_t i = 0; i < queues.size(); ++i) {   // an index stays valid if a command adds a queue
        const auto queue = queues[i];                   // a copy, because a reference could become invalid then
        if (queue) queue->Update(deltaTime);            // the copy and the original share the same commands
    }
    scheduler.Update(deltaTime);
}

void CommandBehaviour::OnDestroy() {   // destroys the commands, because they may keep this component alive
    queues.clear();
    scheduler = {};
}

}  // namespace CommandLibrary
