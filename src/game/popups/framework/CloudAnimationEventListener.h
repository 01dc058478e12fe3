#pragma once

#include <functional>

#include "engine/scene/Component.h"

namespace Corvex {

// Passes on the two moments of a transition's animation: the screen is covered, and it is free again.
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
