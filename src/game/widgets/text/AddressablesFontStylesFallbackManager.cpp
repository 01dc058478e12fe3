#include "game/widgets/text/AddressablesFontStylesFallbackManager.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex {

REGISTER_COMPONENT(AddressablesFontStylesFallbackManager)

void AddressablesFontStylesFallbackManager::FontStyleFallbackSolution::Describe(Engine::Fields& fields) {
    AUTHORED(fields, style, fontStyle);
}

void AddressablesFontStylesFallbackManager::Describe(Engine::Fields& fields) {
    AUTHORED(fields, fallbackSolutions);
}

void AddressablesFontStylesFallbackManager::OnCreate() {
    Assertions::Assert::IsNotNull(Find(CustomFontStyles::Default), "no default font style");
}

const std::string* AddressablesFontStylesFallbackManager::Find(CustomFontStyles style) const {
    const auto found = std::ranges::find(fallbackSolutions, style, &FontStyleFallbackSolution::style);
    return found == fallbackSolutions.end() || found->fontStyle.empty() ? nullptr : &found->fontStyle;
}

std::string AddressablesFontStylesFallbackManager::GetMaterial(CustomFontStyles style) const {
    for (const auto wanted : {style, CustomFontStyles::Default}) {
        if (const std::string* found = Find(wanted)) return *found;
    }
    return {};
}

}  // namespace Corvex
