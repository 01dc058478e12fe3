#include "game/widgets/text/AddressablesFontStylesFallbackManager.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex {

REGISTER_COMPONENT(AddressablesFontStylesFallbackManager)

void AddressablesFontStylesFallbackManager::FontStyleFallbackSolution::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, style, fontStyle);
}

void AddressablesFontStylesFallbackManager::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, fallbackSolutions);
}

void AddressablesFontStylesFallbackManager::OnCreate() {
    Assertions::Assert::IsNotNull(Find(CustomFontStyles::Default), "no default font style");
}

const std::string* AddressablesFontStylesFallbackManager::Find(CustomFontStyles style) const {
    const auto found = std::ranges::find(fallbackSolutions, style, &FontStyleFallbackSolution::style);
    return found == fallbackSolutions.end() || found->fontStyle.empty() ? nullptr : &found->fontStyle;
}

// Returns the game's font for a text style of downloaded content. Styles without a font of their own use the default font.
std::string AddressablesFontStylesFallbackManager::GetMaterial(CustomFontStyles style) const {
    if (const std::string* ownFont = Find(style)) return *ownFont;
    if (const std::string* defaultFont = Find(CustomFontStyles::Default)) return *defaultFont;
    return {};
}

}  // namespace Corvex
