#pragma once

#include "engine/graphics/Sprite.h"
#include "game/words/TournamentTypes.h"

namespace Corvex {

// The pictures of leagues and tournaments, by what they stand for. None where there is no such picture.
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
    static IconSet GetIconSet(TournamentTypes type);   // chosen or not, it looks the same
};

}  // namespace Corvex
