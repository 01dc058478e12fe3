#pragma once

#include "engine/graphics/Canvas.h"
#include "game/foundation/commands/Ref.h"

namespace CommandLibrary {

class CanvasGroupExtensions {
public:
    static Ref<float> ToAlphaRef(Handle<Engine::CanvasGroup> group) {
        return Ref(CheckArgumentNonNull(group, "group"), &Engine::CanvasGroup::alpha);
    }
};

}  // namespace CommandLibrary
