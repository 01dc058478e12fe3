#pragma once

#include "engine/graphics/Sprite.h"
#include "game/words/GoodType.h"
#include "game/words/IconType.h"

namespace Corvex {

// Which picture stands for what. None, and a log line, where there is no such picture.
class GoodAssets {
public:
    static Engine::SpriteRef GetIcon(IconType type);
    static Engine::SpriteRef GetIcon(GoodType type);

    static Engine::SpriteRef GetGoldIcon(int amount, int index = -1);   // a pile, by its size or by an index from 0 to 5
    static Engine::SpriteRef GetShopGoldIcon(int amount, int index = -1);   // likewise what the shop sells, from 0 to 2

    // What is given for a time, in minutes, and not by number.
    static bool IsDurationItem(IconType type);
    static bool IsDurationItem(GoodType type);
};

}  // namespace Corvex
