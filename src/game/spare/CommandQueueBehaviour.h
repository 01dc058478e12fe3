#pragma once

#include <functional>

#include "engine/scene/Component.h"
#include "game/foundation/commands/CommandQueue.h"

namespace Corvex {

// A command queue that only runs while its object is active.
class CommandQueueBehaviour : public Engine::Component {
public:
    const CommandLibrary::CommandQueue& GetQueue() const { return queue; }
    void SetOnDisableAction(std::function<void()> action) { onDisableAction = std::move(action); }

protected:
    void OnUpdate() override;
    void OnDisable() override;

private:
    CommandLibrary::CommandQueue queue;
    std::function<void()> onDisableAction;
};

}  // namespace Corvex
