#pragma once

#include <string>

#include "engine/scene/Component.h"

namespace Corvex {

// The id by which the backend knows the player. It is the device's id, unless an older version of the game has saved
// another one.
class PlayerIdHelper : public Engine::Component {
public:
    std::string GetPlayerId() const;
    bool IsUsingOrbix() const;
    void ClearPlayerId();

    std::string GetIdentityPoolId() const;
    std::string GetNamespacedKey(const std::string& key) const;
};

}  // namespace Corvex
