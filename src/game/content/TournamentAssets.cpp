#include "game/content/TournamentAssets.h"

#include <algorithm>

namespace Corvex {

using Engine::Sprite;
using Engine::SpriteRef;

namespace {

constexpr std::string_view leagues[] = {"wood", "bronze", "silver", "gold", "diamond"};
constexpr std::string_view tournaments[] = {"blue_star", "first_wins", "endless"};

}  // namespace

SpriteRef LeagueAssets::GetBadge(LeagueType league) {
    const int index = static_cast<int>(league);
    return index < 0 || index >= std::ssize(leagues) ? nullptr : Sprite::Find(fmt::format("leagues/{}", leagues[index]));
}
SpriteRef LeagueAssets::GetUpArrow() { return Sprite::Find("leagues/up"); }
SpriteRef LeagueAssets::GetDownArrow() { return Sprite::Find("leagues/down"); }

// Returns the pictures for a type of tournament. They are null if the type has none.
TournamentIcons::IconSet TournamentIcons::GetIconSet(TournamentTypes type) {
    const int index = static_cast<int>(type);
    if (index < 0 || index >= std::ssize(tournaments)) return {};
    const std::string name = fmt::format("tournaments/{}", tournaments[index]);
    return {Sprite::Find(name), Sprite::Find(name + "_outline"), Sprite::Find(name + "_glow")};
}

}  // namespace Corvex
