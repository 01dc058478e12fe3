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
int GetSortingLayer(std::string_view name);   // "Default" if there is none of that name
std::string_view GetSortingLayerName(int layer);

template <>
struct FieldText<SortingLayer> {
    static bool Read(const FieldSource& source, SortingLayer& value);
};

// Whatever is drawn: pictures, texts, particles. Within a camera all of them share one order: sorting layer, sorting
// order, then their order in the tree. Those below a Canvas or a SortingGroup take its layer and order.
class Graphic : public Component {
public:
    Color GetColor() const { return color; }
    void SetColor(Color newColor);
    float GetAlpha() const { return color.a; }
    void SetAlpha(float alpha) { SetColor(color.WithAlpha(alpha)); }

    const MaterialRef& GetMaterial() const { return material; }
    void SetMaterial(MaterialRef newMaterial);
    Material& GetOwnMaterial();   // a copy that no other graphic shares

    bool IsRaycastTarget() const { return isRaycastTarget; }   // stops touches from what lies below
    void SetRaycastTarget(bool isTarget) { isRaycastTarget = isTarget; }

    int GetSortingLayer() const { return sortingLayer; }
    void SetSortingLayer(int layer) { sortingLayer = layer; }
    int GetSortingOrder() const { return sortingOrder; }
    void SetSortingOrder(int order) { sortingOrder = order; }

    // Sorted among the neighbours of its SortingGroup instead of within: the shadow of a thing falls on what lies below
    // all of them.
    bool standsOutsideGroup = false;

    // What it covers, in its own units.
    virtual Rect GetLocalBounds() const;
    Rect GetWorldBounds() const;

    virtual void Draw(Batch& batch) = 0;

    void Describe(Fields& fields) override;

protected:
    Color color;
    MaterialRef material;   // none: plain
    bool isRaycastTarget = false;
    SortingLayer sortingLayer;
    int sortingOrder = 0;

private:
    const Material* ownMaterial = nullptr;   // the one that GetOwnMaterial made
};

// Sorts as one item among its neighbours, and its contents within.
class SortingGroup : public Component {
public:
    SortingLayer sortingLayer;
    int sortingOrder = 0;

    void Describe(Fields& fields) override;
};

}  // namespace Engine
