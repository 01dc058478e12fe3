#pragma once

#include <optional>
#include <span>
#include <string_view>

#include "game/words/BoostTypes.h"
#include "game/words/GoodType.h"
#include "game/words/IconType.h"
#include "game/words/TileTypes.h"

namespace Corvex {

// A good, and all that goes by it. Whoever saves, limits, gives, explains or shows goods learns of them here, so that a
// new one is a row in GoodKind.cpp. Its price and the most that a player may hold stand in the configuration.
struct GoodKind {
    // Power-ups are used in a level, boosters are chosen before it. Time is counted in minutes.
    enum class Group { Other, PowerUp, Booster, Time };

    GoodType good;
    Group group = Group::Other;
    std::string_view savedAs;                       // its key among the player's goods
    std::string_view picture;
    std::optional<IconType> icon;                   // as which it flies out of a gift box
    std::string_view lesson;                        // that introduces it
    std::optional<Zuzivaz::SpecialType> powerUp;    // as what it is used in a level
    std::optional<Zuzivaz::BoostTypes> boost;       // as what a level begins with it

    bool IsForLevels() const { return group == Group::PowerUp || group == Group::Booster; }

    static std::span<const GoodKind> GetAll();      // in the order in which they fly
    static const GoodKind* Find(GoodType good);
    static const GoodKind* Find(IconType icon);
    static const GoodKind* Find(Zuzivaz::SpecialType powerUp);
    static const GoodKind* Find(Zuzivaz::BoostTypes boost);
};

}  // namespace Corvex
