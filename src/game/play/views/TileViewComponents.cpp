#include "game/play/views/TileViewComponents.h"

#include "engine/scene/ComponentTypes.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex::Zuzivaz {
namespace {

constexpr int orderBehindFace = 0, orderInFront = 4;   // sorting orders of the envelope's sides

}  // namespace

REGISTER_COMPONENT(TileViewComponents)

EnvelopeRenderers::Renderer EnvelopeRenderers::GetRenderer(NeighbourFlags side) const {
    switch (side) {
        case NeighbourFlags::Left: return left;
        case NeighbourFlags::Right: return right;
        case NeighbourFlags::Top: return top;
        case NeighbourFlags::Bottom: return bottom;
        default: return nullptr;   // the envelope has no side towards the layers above and below
    }
}

void EnvelopeRenderers::SetSprites(const TileSetData::Envelope& newSprites) {
    sprites = newSprites;
    seal->SetSprite(sprites.seal);
}

// Opens or closes a side of the envelope. An open side on the left or at the top lies behind the face of the tile.
void EnvelopeRenderers::SetOpenSide(NeighbourFlags side, bool isOpen) const {
    const Renderer renderer = GetRenderer(side);
    if (!renderer) return;
    renderer->SetSprite((isOpen ? sprites.open : sprites.closed).GetSprite(side));
    const bool isLeftOrTop = side == NeighbourFlags::Left || side == NeighbourFlags::Top;
    renderer->SetSortingOrder(isOpen && isLeftOrTop ? orderBehindFace : orderInFront);
}

void EnvelopeRenderers::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, top, bottom, left, right, seal, go);
}

void TileViewComponents::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, tileRenderer, shadowRenderer, envelopeRenderers, hintRenderer, highlightEffectAnimator, dartEffectAnimator,
                flashlightEffect, dartRipple, watermark);
}

// Logs a warning for each part that the template lacks. `dartEffectAnimator` isn't necessary.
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
