#include "engine/graphics/Graphic.h"

#include "engine/scene/ComponentTypes.h"

namespace Engine {
namespace {

constexpr std::string_view sortingLayers[] = {"Background", "Default", "UI", "Top", "Popups", "Overlay"};
constexpr int defaultLayer = 1;   // position of "Default", which has the number 0; layers behind it have negative numbers

}  // namespace

REGISTER_COMPONENT(SortingGroup)

// Returns the number of a layer, counted from "Default". Graphics in layers with higher numbers are in front.
int GetSortingLayer(std::string_view name) {
    const auto found = std::ranges::find(sortingLayers, name);
    if (found != std::end(sortingLayers)) return static_cast<int>(found - sortingLayers) - defaultLayer;
    Log::Warning("there is no sorting layer {}", name);
    return 0;   // "Default"
}

std::string_view GetSortingLayerName(int layer) {
    const int index = layer + defaultLayer;
    return index >= 0 && index < static_cast<int>(std::size(sortingLayers)) ? sortingLayers[index] : "";
}

bool FieldText<SortingLayer>::Read(const FieldSource& source, SortingLayer& value) {
    if (std::ranges::find(sortingLayers, source.text) == std::end(sortingLayers)) return false;
    value = GetSortingLayer(source.text);
    return true;
}

void Graphic::Describe(Fields& fields) {
    LIST_FIELDS(fields, color);
    fields("alpha", color.a);
    LIST_FIELDS(fields, material, isRaycastTarget, sortingLayer, sortingOrder, standsOutsideGroup);
}

void Graphic::SetColor(Color newColor) { color = newColor; }

void Graphic::SetMaterial(MaterialRef newMaterial) { material = std::move(newMaterial); }

// Materials are shared by many graphics. Returns a copy that only this graphic uses, so that callers can change it.
Material& Graphic::GetOwnMaterial() {
    const bool hasOwnMaterial = material && material == ownMaterial;
    if (!hasOwnMaterial) {
        material = material ? std::make_shared<Material>(*material) : std::make_shared<Material>();
        ownMaterial = material;
    }
    return *material;
}

Rect Graphic::GetLocalBounds() const { return GetTransform().GetRect(); }

// Returns the smallest upright rectangle that contains the graphic, in world units. The graphic itself may be rotated.
Rect Graphic::GetWorldBounds() const {
    const Rect local = GetLocalBounds();
    const Affine& toWorld = GetTransform().GetToWorld();
    Vector2 min = toWorld * Vector3(local.min, 0), max = min;
    for (const Vector2 corner :
         {Vector2(local.GetMax().x, local.min.y), Vector2(local.min.x, local.GetMax().y), local.GetMax()}) {
        const Vector2 place = toWorld * Vector3(corner, 0);
        min = glm::min(min, place);
        max = glm::max(max, place);
    }
    return {min, max - min};
}

void SortingGroup::Describe(Fields& fields) {
    LIST_FIELDS(fields, sortingLayer, sortingOrder);
}

}  // namespace Engine
