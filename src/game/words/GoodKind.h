#pragma once

#include <optional>
#include <span>
#include <string_view>

#include "game/words/BoostTypes.h"
#include "game/words/GoodType.h"
#include "game/words/IconType.h"
#include "game/words/TileTypes.h"

namespace Corvex {

// Describes one kind of goods: how it is saved, shown and introduced. GoodKind.cpp has a row for each kind. The price and the
// maximum amount are part of the configuration.
struct GoodKind {
    // Power-ups are used during a level, and boosters are chosen before it. `Time` is for unlimited use, in minutes.
    enum class Group { Other, PowerUp, Booster, Time };

    GoodType good;
    Group group = Group::Other;
    std::string_view savedAs;   // its key in the player's saved state
    std::string_view picture;
    std::optional<IconType> icon;                  // the icon that flies out of a gift box
    std::string_view lesson;                       // the tutorial that introduces the good
    std::optional<Zuzivaz::SpecialType> powerUp;   // set for goods that are used during a level
    std::optional<Zuzivaz::BoostTypes> boost;      // set for boosters, undo and the dart

    bool IsForLevels() const { return group == Group::PowerUp || group == Group::Booster; }

    static std::span<const GoodKind> GetAll();   // in the order in which they fly out of a gift box
    static const GoodKind* Find(GoodType good);
    static const GoodKind* Find(IconType icon);
    static const GoodKind* Find(Zuzivaz::SpecialType powerUp);
    static const GoodKind* Find(Zuzivaz::BoostTypes boost);
};

}  // namespace Corvex
