#pragma once

#include "engine/graphics/Graphic.h"

namespace Engine {

class Camera;

// The root of interface parts: a rectangle that fills its camera's view at any zoom and screen shape, at least 750 ×
// 1334 units. Its graphics sort with its layer and order; a canvas below another sorts by itself if it says so.
class Canvas : public Component {
public:
    static constexpr Vector2 referenceSize = {750, 1334};

    Handle<Camera> camera;   // the main camera if none
    bool overridesSorting = false;
    SortingLayer sortingLayer;
    int sortingOrder = 0;

    static float GetScaleFactor();   // screen pixels for each unit of a canvas that fills the screen, as nearly all do
    Handle<Canvas> GetRoot() const;

    void Describe(Fields& fields) override;

    void Fit();   // at once; it happens each frame

protected:
    void OnCreate() override { Fit(); }
    void OnEnable() override;
    void OnDisable() override;
};

// Fades a whole tree, and lets it be touched or not.
class CanvasGroup : public Component {
public:
    float alpha = 1;
    bool isInteractable = true;
    bool blocksRaycasts = true;
    bool ignoresParentGroups = false;

    void Describe(Fields& fields) override;
};

}  // namespace Engine
