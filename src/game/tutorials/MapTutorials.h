#pragma once

#include "engine/scene/Component.h"

namespace Engine {
class Button;
class Toggle;
}

namespace Corvex {

// What the tutorials of the map and its menu are handed.
struct StartGameFTUE {
    Engine::Handle<Engine::Button> levelButton;
    Engine::Handle<Engine::SceneObject> avatarObject;
};

}  // namespace Corvex
