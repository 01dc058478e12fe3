#include "game/events/boosters/SuperBoosterLook.h"

#include <algorithm>

#include <fmt/format.h>

#include "engine/core/Log.h"

namespace Corvex {

// Types that this version of the game doesn't know look like a bomb, and are written to the log. Many of these objects are created
// for the same type, so it isn't logged again until another unknown type follows.
SuperBoosterLook::SuperBoosterLook(const std::string& boosterType) : name(boosterType == "Storm" ? "storm" : "bomb") {
    static std::string lastUnknown;
    if (boosterType == "Storm" || boosterType == "Bomb" || boosterType == lastUnknown) return;
    lastUnknown = boosterType;
    Engine::Log::Warning("No pictures for a super booster '{}'", boosterType);
}

Engine::SpriteRef SuperBoosterLook::GetPicture(std::string_view part) const {
    return Engine::Sprite::Find(fmt::format("super_boosters/{}{}{}", name, part.empty() ? "" : "_", part));
}

std::string SuperBoosterLook::GetText(std::string_view part) const { return fmt::format("pu_super_{}_{}", name, part); }

}  // namespace Corvex
