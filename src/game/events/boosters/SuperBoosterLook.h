#pragma once

#include <string>

#include "engine/graphics/Sprite.h"

namespace Corvex {

// Pictures and texts for a type of super booster, as named in the configuration. Unknown types look like a bomb.
class SuperBoosterLook {
public:
    explicit SuperBoosterLook(const std::string& boosterType);

    // `part` is "back", "front", "badge", "waiting", "active", or empty for the icon.
    Engine::SpriteRef GetPicture(std::string_view part) const;
    std::string GetText(std::string_view part) const;   // returns a text key

private:
    std::string name;
};

}  // namespace Corvex
