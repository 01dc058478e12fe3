#pragma once

#include <functional>

#include "engine/scene/Component.h"

namespace Corvex {

// Receives two events from the animation of a scene transition: the screen is fully covered, and the screen is visible again.
class CloudAnimationEventListener : public Engine::Component {
public:
    using Action = std::function<void()>;

    void Init(Action onIn, Action onOut);
    void OnCloudsMovedIn() { if (inEvent) inEvent(); }
    void OnCloudsMovedOut() { if (outEvent) outEvent(); }

    void Describe(Engine::Fields& fields) override;

private:
    Action inEvent, outEvent;
};

}  // namespace Corvex
