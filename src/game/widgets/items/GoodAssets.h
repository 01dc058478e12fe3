#pragma once

#include "engine/graphics/Sprite.h"
#include "game/words/GoodType.h"
#include "game/words/IconType.h"

namespace Corvex {

// Finds the icons of goods. If there is no icon, logs an error and returns null.
class GoodAssets {
public:
    static Engine::SpriteRef GetIcon(IconType type);
    static Engine::SpriteRef GetIcon(GoodType type);

    static Engine::SpriteRef GetGoldIcon(int amount, int index = -1);   // chosen by `amount`, or by an `index` from 0 to 5
    static Engine::SpriteRef GetShopGoldIcon(int amount, int index = -1);   // chosen by `amount`, or by an `index` from 0 to 2

    // Whether the amount of a good is a duration in minutes.
    static bool IsDurationItem(IconType type);
    static bool IsDurationItem(GoodType type);
};

}  // namespace Corvex
