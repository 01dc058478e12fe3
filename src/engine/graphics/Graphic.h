#pragma once

#include "engine/graphics/Material.h"
#include "engine/scene/Component.h"

namespace Engine {

class Batch;

// Whatever is drawn: pictures, texts, particles. Within a camera all of them share one order: sorting layer, sorting order,
// then their order in the tree. Those below a Canvas or a SortingGroup take its layer and order.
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

    // What it covers, in its own units.
    virtual Rect GetLocalBounds() const;
    Rect GetWorldBounds() const;

    virtual void Draw(Batch& batch) = 0;

    void Describe(Fields& fields) override;

protected:
    Color color;
    MaterialRef material;   // none: plain
    bool isRaycastTarget = false;
    int sortingLayer = 0;
    int sortingOrder = 0;
};

// Sorting layers from back to front: "Background", "Default", "Top", "UI", "Popups", "Overlay".
int GetSortingLayer(std::string_view name);

// Sorts as one item among its neighbours, and its contents within.
class SortingGroup : public Component {
public:
    int sortingLayer = 0;
    int sortingOrder = 0;

    void Describe(Fields& fields) override;
};

}  // namespace Engine
