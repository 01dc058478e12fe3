#pragma once

#include "engine/graphics/Graphic.h"

namespace Engine {

class Camera;

// The root of a user interface. Its rectangle always fills the camera's view, and has at least 750 × 1334 units. The
// graphics below it are sorted as one item, by `sortingLayer` and `sortingOrder`. If a canvas is inside another canvas,
// these fields have no effect unless overridesSorting is set.
class Canvas : public Component {
public:
    static constexpr Vector2 referenceSize = {750, 1334};

    Handle<Camera> camera;   // null for the main camera
    bool overridesSorting = false;
    SortingLayer sortingLayer;
    int sortingOrder = 0;

    static float GetScaleFactor();   // screen pixels per unit of a canvas that fills the screen
    Handle<Canvas> GetRoot() const;

    void Describe(Fields& fields) override;

    void Fit();   // fits the canvas to the camera's view, unless it is inside another canvas; called in each frame

protected:
    void OnCreate() override { Fit(); }
    void OnEnable() override;
    void OnDisable() override;

private:
    void MoveToMiddleOfView(const Camera& seenBy);
};

// Changes the opacity of all graphics below it, and decides whether the player can touch them.
class CanvasGroup : public Component {
public:
    float alpha = 1;
    bool isInteractable = true;
    bool blocksRaycasts = true;
    bool ignoresParentGroups = false;

    void Describe(Fields& fields) override;
};

}  // namespace Engine
