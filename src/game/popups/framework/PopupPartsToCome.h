#pragma once

#include "engine/scene/Component.h"

// What lives below the popup manager and nobody has built yet. Whoever builds one removes it here.
namespace Corvex {

class FBFriendsRanking : public Engine::Component {};

}  // namespace Corvex
