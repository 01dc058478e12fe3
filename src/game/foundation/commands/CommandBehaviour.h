#pragma once

#include <optional>
#include <vector>

#include "engine/scene/Component.h"
#include "game/foundation/commands/CommandScheduler.h"

namespace CommandLibrary {

// Gives a scene object queues of its own, and a scheduler, which run with the game's time.
class CommandBehaviour : public Engine::Component {
public:
    // Finished queues stay, ready for more.
    CommandQueue Queue(CommandList commands);
    CommandQueue Queue(Command auto... commands) { return Queue(ListCommands(std::move(commands)...)); }
    void AddQueue(const CommandQueue& queue);
    void RemoveQueue(const CommandQueue& queue);

    void Schedule(CommandList commands);
    void Schedule(Command auto... commands) { Schedule(ListCommands(std::move(commands)...)); }

protected:
    void OnUpdate() override;
    void OnDestroy() override;

private:
    std::vector<std::optional<CommandQueue>> queues;   // removed ones leave a gap until the next frame
    CommandScheduler scheduler;
};

}  // namespace CommandLibrary
