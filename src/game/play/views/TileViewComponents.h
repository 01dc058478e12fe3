#pragma once

#include <array>

#include "engine/animation/Animator.h"
#include "engine/graphics/SpriteRenderer.h"
#include "game/board/content/TileSetData.h"

namespace Corvex::Zuzivaz {

// The envelope around a tile. It has four sides and a seal. A side opens if there is no neighbour next to it.
struct EnvelopeRenderers {
    using Renderer = Engine::Handle<Engine::SpriteRenderer>;

    Renderer top, bottom, left, right, seal;
    Engine::Handle<Engine::SceneObject> go;   // parent of all these pictures

    std::array<Renderer, 5> GetAllRenderers() const { return {top, bottom, left, right, seal}; }
    Renderer GetRenderer(NeighbourFlags side) const;

    void SetSprites(const TileSetData::Envelope& newSprites);
    void SetOpenSide(NeighbourFlags side, bool isOpen) const;
    void SetSealed(bool isSealed) const { seal->SetSprite(isSealed ? sprites.seal : nullptr); }

    void Describe(Engine::Fields& fields);

private:
    TileSetData::Envelope sprites;
};

// The parts of a tile's view. They are assigned in the template.
class TileViewComponents : public Engine::Component {
public:
    Engine::Handle<Engine::SpriteRenderer> tileRenderer, shadowRenderer;
    EnvelopeRenderers envelopeRenderers;
    Engine::Handle<Engine::SpriteRenderer> hintRenderer;        // glow around hinted tiles
    Engine::Handle<Engine::Animator> highlightEffectAnimator;   // marks the selected tile
    Engine::Handle<Engine::Animator> dartEffectAnimator;        // marks tiles that the dart can hit
    Engine::Handle<Engine::SceneObject> flashlightEffect, dartRipple;
    Engine::Handle<Engine::SpriteRenderer> watermark;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
};

}  // namespace Corvex::Zuzivaz
