#pragma once

#include "engine/scene/Component.h"

namespace Corvex {

// Asks whether ads may be shown to this player, by all that he is known by.
class CcpaHelper : public Engine::Component {
public:
    bool ShouldShowPersonalizedAds() const;   // not before it has started

protected:
    void OnStart() override;

private:
    bool isStarted = false;
};

}  // namespace Corvex
