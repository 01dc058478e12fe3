#include "game/widgets/effects/PUCrabBehaviour.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex {

using Assertions::Assert;
using Engine::Vector2;

REGISTER_COMPONENT(PUCrabBehaviour)

namespace {

// The crab's sprite for each value of ExpressionEnum.
struct Look {
    Vector2 pivot;
    float direction;   // -1 mirrors the sprite
};
constexpr Look looks[] = {{{0.53f, 0.17f}, 1}, {{0.51f, 0.27f}, 1}, {{0.456f, 0.27f}, -1}, {{0.5f, 0.23f}, 1}};

// The crab's place on the popup's upper edge for each value of AnchorEnum.
struct Place {
    Vector2 position, anchor;
};
constexpr Place places[] = {{{135, 0}, {0, 1}}, {{0, 0}, {0.5f, 1}}, {{-115, 0}, {1, 1}}};

}  // namespace

void PUCrabBehaviour::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, spriteHappy, spriteNormal, spriteAlarmed, expression, anchor);
}

void PUCrabBehaviour::OnFieldsChanged() {
    if (!GetComponent<Engine::Image>()) return;
    SetExpression(expression);
    SetAnchor(anchor);
}

// Checks that the template has a picture for each expression of the crab's face.
void PUCrabBehaviour::OnCreate() {
    Assert::IsNotNull(GetComponent<Engine::Image>(), "image != null");
    for (const auto& sprite : {spriteHappy, spriteNormal, spriteAlarmed}) Assert::IsNotNull(sprite, "expr.sprite != null");
}

const Engine::SpriteRef& PUCrabBehaviour::GetSprite(ExpressionEnum wantedExpression) const {
    switch (wantedExpression) {
        case ExpressionEnum::Happy: return spriteHappy;
        case ExpressionEnum::Alarmed: return spriteAlarmed;
        default: return spriteNormal;   // PointRight and PointLeft; SetExpression() mirrors the sprite for one of them
    }
}

// Changes the face of the crab that sits on the popup. Each picture has a size and a pivot of its own.
void PUCrabBehaviour::SetExpression(ExpressionEnum newExpression) {
    expression = newExpression;
    const Look& look = looks[static_cast<int>(expression)];
    GetImage().SetSprite(GetSprite(expression));
    GetTransform().SetPivot(look.pivot);
    GetTransform().SetLocalScale({look.direction, 1, 1});
    if (GetImage().GetSprite()) GetImage().SetNativeSize();
}

// Moves the crab to the left, the middle or the right of the popup's upper edge.
void PUCrabBehaviour::SetAnchor(AnchorEnum newAnchor) {
    anchor = newAnchor;
    const Place& place = places[static_cast<int>(anchor)];
    GetTransform().SetAnchors(place.anchor, place.anchor);
    GetTransform().SetAnchoredPosition(place.position);
}

}  // namespace Corvex
