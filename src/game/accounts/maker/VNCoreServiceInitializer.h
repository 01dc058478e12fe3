#pragma once

#include "engine/scene/Component.h"

namespace Corvex {

// Starts Vantor's services for identity, privacy and moderation, and doesn't wait for them.
class VNCoreServiceInitializer : public Engine::Component {
protected:
    void OnStart() override;
};

}  // namespace Corvex
