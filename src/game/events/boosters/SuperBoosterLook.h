#pragma once

#include <string>

#include "engine/graphics/Sprite.h"

namespace Corvex {

// Pictures and texts of a kind of super booster, by its name in the configuration. One that this version doesn't know looks
// like a bomb.
class SuperBoosterLook {
public:
    explicit SuperBoosterLook(const std::string& boosterType);

    Engine::SpriteRef GetPicture(std::string_view part) const;   // "back", "front", "badge", "waiting", "active"; none: the icon
    std::string GetText(std::string_view part) const;            // the key

private:
    std::string name;
};

}  // namespace Corvex
