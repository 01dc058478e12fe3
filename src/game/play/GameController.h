#pragma once

#include "engine/scene/Component.h"

namespace Corvex::Zuzivaz {

// Runs a level. It is still to come.
class GameController : public Engine::Component {};

}  // namespace Corvex::Zuzivaz
