#include "game/play/views/TileViewComponents.h"

#include "engine/scene/ComponentTypes.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex::Zuzivaz {
namespace {

constexpr int lowestSide = 0, highestSide = 4;   // of the drawing orders

}  // namespace

REGISTER_COMPONENT(TileViewComponents)

EnvelopeRenderers::Renderer EnvelopeRenderers::GetRenderer(NeighbourFlags side) const {
    switch (side) {
        case NeighbourFlags::Left: return left;
        case NeighbourFlags::Right: return right;
        case NeighbourFlags::Top: return top;
        case NeighbourFlags::Bottom: return bottom;
        default: return nullptr;
    }
}

void EnvelopeRenderers::SetSprites(const TileSetData::Envelope& newSprites) {
    sprites = newSprites;
    seal->SetSprite(sprites.seal);
}

void EnvelopeRenderers::SetOpenSide(NeighbourFlags side, bool isOpen) const {
    const Renderer renderer = GetRenderer(side);
    if (!renderer) return;
    renderer->SetSprite((isOpen ? sprites.open : sprites.closed).GetSprite(side));
    const bool liesBelow = side == NeighbourFlags::Left || side == NeighbourFlags::Top;
    if (!isOpen) {
        renderer->SetSortingOrder(highestSide);
    } else if (liesBelow) {
        renderer->SetSortingOrder(lowestSide);
    }
}

void EnvelopeRenderers::Describe(Engine::Fields& fields) {
    fields("top", top);
    fields("bottom", bottom);
    fields("left", left);
    fields("right", right);
    fields("seal", seal);
    fields("go", go);
}

void TileViewComponents::Describe(Engine::Fields& fields) {
    fields("tileRenderer", tileRenderer);
    fields("shadowRenderer", shadowRenderer);
    fields("envelopeRenderers", envelopeRenderers);
    fields("hintRenderer", hintRenderer);
    fields("highlightEffectAnimator", highlightEffectAnimator);
    fields("dartEffectAnimator", dartEffectAnimator);
    fields("flashlightEffect", flashlightEffect);
    fields("dartRipple", dartRipple);
    fields("watermark", watermark);
}

void TileViewComponents::OnCreate() {
    using Assertions::Assert;
    Assert::IsNotNull(tileRenderer, "tileRenderer");
    Assert::IsNotNull(shadowRenderer, "shadowRenderer");
    Assert::IsNotNull(envelopeRenderers.go, "envelopeRenderers");
    Assert::IsNotNull(hintRenderer, "hintRenderer");
    Assert::IsNotNull(highlightEffectAnimator, "highlightEffectAnimator");
    Assert::IsNotNull(flashlightEffect, "flashlightEffect");
    Assert::IsNotNull(dartRipple, "dartRipple");
    Assert::IsNotNull(watermark, "watermark");
}

}  // namespace Corvex::Zuzivaz
