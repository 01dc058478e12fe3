#pragma once

#include "engine/graphics/SpriteRenderer.h"
#include "game/foundation/commands/references/ColorChannels.h"

namespace CommandLibrary {

class GraphicExtensions : public ColorChannels<GraphicExtensions, Handle<Engine::Graphic>> {
public:
    static Ref<Color> ToColorRef(Handle<Engine::Graphic> graphic) {
        return Ref(CheckArgumentNonNull(graphic, "graphic"), &Engine::Graphic::GetColor, &Engine::Graphic::SetColor);
    }
};

class SpriteRendererExtensions : public ColorChannels<SpriteRendererExtensions, Handle<Engine::SpriteRenderer>> {
public:
    static Ref<Color> ToColorRef(Handle<Engine::SpriteRenderer> spriteRenderer) {
        return GraphicExtensions::ToColorRef(CheckArgumentNonNull(spriteRenderer, "spriteRenderer"));
    }
};

}  // namespace CommandLibrary
