#pragma once

#include <array>

#include "engine/animation/Animator.h"
#include "engine/graphics/SpriteRenderer.h"
#include "game/board/content/TileSetData.h"

namespace Corvex::Zuzivaz {

// The wrapping that holds a tile: four sides, which open where no neighbour touches them, and a seal.
struct EnvelopeRenderers {
    using Renderer = Engine::Handle<Engine::SpriteRenderer>;

    Renderer top, bottom, left, right, seal;
    Engine::Handle<Engine::SceneObject> go;   // the parent of all of them

    std::array<Renderer, 5> GetAllRenderers() const { return {top, bottom, left, right, seal}; }
    Renderer GetRenderer(NeighbourFlags side) const;

    void SetSprites(const TileSetData::Envelope& newSprites);
    void SetOpenSide(NeighbourFlags side, bool isOpen) const;
    void SetSealed(bool isSealed) const { seal->SetSprite(isSealed ? sprites.seal : nullptr); }

    void Describe(Engine::Fields& fields);

private:
    TileSetData::Envelope sprites;
};

// The parts that the template of a tile's view consists of.
class TileViewComponents : public Engine::Component {
public:
    Engine::Handle<Engine::SpriteRenderer> tileRenderer, shadowRenderer;
    EnvelopeRenderers envelopeRenderers;
    Engine::Handle<Engine::SpriteRenderer> hintRenderer;             // the glow around a hinted tile
    Engine::Handle<Engine::Animator> highlightEffectAnimator;        // the tile is selected
    Engine::Handle<Engine::Animator> dartEffectAnimator;             // the dart may hit it
    Engine::Handle<Engine::SceneObject> flashlightEffect, dartRipple;
    Engine::Handle<Engine::SpriteRenderer> watermark;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
};

}  // namespace Corvex::Zuzivaz
