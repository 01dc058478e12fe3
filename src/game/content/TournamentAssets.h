#pragma once

#include "engine/graphics/Sprite.h"
#include "game/words/TournamentTypes.h"

namespace Corvex {

// Pictures of leagues and tournaments. The functions return null if there is no such picture.
class LeagueAssets {
public:
    static Engine::SpriteRef GetBadge(LeagueType league);
    static Engine::SpriteRef GetUpArrow();
    static Engine::SpriteRef GetDownArrow();
};

class TournamentIcons {
public:
    struct IconSet {
        Engine::SpriteRef icon, outline, glow;
    };
    static IconSet GetIconSet(TournamentTypes type);
};

}  // namespace Corvex
