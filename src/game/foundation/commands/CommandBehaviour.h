#pragma once

#include <optional>
#include <vector>

#include "engine/scene/Component.h"
#include "game/foundation/commands/CommandScheduler.h"

namespace CommandLibrary {

// Runs command queues and scheduled commands on a scene object. Their speed depends on the time scale.
class CommandBehaviour : public Engine::Component {
public:
    // Finished queues aren't removed, so that you can add more commands to them.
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
    std::vector<std::optional<CommandQueue>> queues;   // RemoveQueue() only empties the element; the next update erases it
    CommandScheduler scheduler;
};

}  // namespace CommandLibrary
