#pragma once

#include "engine/scene/Component.h"

namespace Corvex {

// Asks a service whether personalized ads may be shown to this player. The service checks all IDs of the player.
class CcpaHelper : public Engine::Component {
public:
    bool ShouldShowPersonalizedAds() const;   // false before OnStart()

protected:
    void OnStart() override;

private:
    bool isStarted = false;
};

}  // namespace Corvex
