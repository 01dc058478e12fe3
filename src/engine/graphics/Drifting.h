#pragma once

#include "engine/scene/Component.h"

namespace Engine {

// Marks decoration that moves all the time, such as lanterns in the wind. If nothing else on the screen changes, the
// window only draws every second frame.
class Drifting : public Component {};

}  // namespace Engine
