#pragma once

#include "engine/scene/Component.h"

namespace Corvex {

// Starts the maker's services of identity, privacy and moderation with the hub. None of them is waited for.
class VNCoreServiceInitializer : public Engine::Component {
protected:
    void OnStart() override;
};

}  // namespace Corvex
