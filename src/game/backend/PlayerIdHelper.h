#pragma once

#include <string>

#include "engine/scene/Component.h"

namespace Corvex {

// The identity under which the backend knows the player: that of the device, unless an older version stored another.
class PlayerIdHelper : public Engine::Component {
public:
    std::string GetPlayerId() const;
    bool IsUsingOrbix() const;
    void ClearPlayerId();

    std::string GetIdentityPoolId() const;
    std::string GetNamespacedKey(const std::string& key) const;
};

}  // namespace Corvex
