#pragma once

#include "engine/graphics/Material.h"
#include "engine/scene/Component.h"

namespace Engine {

class Batch;

// Sorting layers from back to front: "Background", "Default" (0), "UI", "Top", "Popups", "Overlay".
struct SortingLayer {
    int index = 0;

    SortingLayer(int index = 0) : index(index) {}
    operator int() const { return index; }
};
int GetSortingLayer(std::string_view name);   // returns "Default" if the name is unknown
std::string_view GetSortingLayerName(int layer);

template <>
struct FieldText<SortingLayer> {
    static bool Read(const FieldSource& source, SortingLayer& value);
};

// Base class of everything that is drawn, such as pictures, texts and particles. Graphics are sorted by sorting layer,
// then by sorting order, and then by their order in the tree. A Canvas or SortingGroup is sorted as one item with all
// graphics below it.
class Graphic : public Component {
public:
    Color GetColor() const { return color; }
    void SetColor(Color newColor);
    float GetAlpha() const { return color.a; }
    void SetAlpha(float alpha) { SetColor(color.WithAlpha(alpha)); }

    const MaterialRef& GetMaterial() const { return material; }
    void SetMaterial(MaterialRef newMaterial);
    Material& GetOwnMaterial();   // a copy that is only used by this graphic, so it can be changed

    bool IsRaycastTarget() const { return isRaycastTarget; }   // receives touches, so that they don't reach graphics behind it
    void SetRaycastTarget(bool isTarget) { isRaycastTarget = isTarget; }

    int GetSortingLayer() const { return sortingLayer; }
    void SetSortingLayer(int layer) { sortingLayer = layer; }
    int GetSortingOrder() const { return sortingOrder; }
    void SetSortingOrder(int order) { sortingOrder = order; }

    // If this is true, the graphic is sorted as if it were outside of its SortingGroup. For example, the shadow of an
    // object can then be drawn behind all neighbouring objects.
    bool standsOutsideGroup = false;

    // The area that the graphic covers, in its own units.
    virtual Rect GetLocalBounds() const;
    Rect GetWorldBounds() const;

    virtual void Draw(Batch& batch) = 0;

    void Describe(Fields& fields) override;

protected:
    Color color;
    MaterialRef material;   // null for the default shader
    bool isRaycastTarget = false;
    SortingLayer sortingLayer;
    int sortingOrder = 0;

private:
    MaterialRef ownMaterial;   // the copy that GetOwnMaterial() has created
};

// Keeps all graphics of an object and its children together: other graphics are drawn either behind or in front of all
// of them.
class SortingGroup : public Component {
public:
    SortingLayer sortingLayer;
    int sortingOrder = 0;

    void Describe(Fields& fields) override;
};

}  // namespace Engine
