#pragma once

#include "engine/scene/Component.h"

namespace Engine {

// What hangs below moves by itself, as lanterns in the wind do, and answers nobody: while nothing else changes, the window
// shows it in every second frame only.
class Drifting : public Component {};

}  // namespace Engine
