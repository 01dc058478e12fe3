#pragma once

#include "engine/scene/Component.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex {

// The dog that sits on a level ahead of the player while its event runs. Its event is still to come.
class DogOnMap : public Engine::Component {
public:
    bool HasDog() const { return false; }
    CommandLibrary::CommandEnumerator ClaimReachedDog() { co_return; }   // its gift, if the player has come to it
};

}  // namespace Corvex
