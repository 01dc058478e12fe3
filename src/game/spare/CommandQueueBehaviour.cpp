#include "game/spare/CommandQueueBehaviour.h"

#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"

namespace Corvex {

REGISTER_COMPONENT(CommandQueueBehaviour)

void CommandQueueBehaviour::OnUpdate() { queue.Update(Engine::Clock::GetDelta()); }

void CommandQueueBehaviour::OnDisable() {
    if (onDisableAction) onDisableAction();
}

}  // namespace Corvex
