#pragma once

#include <algorithm>

#include "engine/scene/Transform.h"

namespace Corvex::Extension {

class RectExtensions {
public:
    static Engine::Vector2 ClosestPoint(const Engine::Rect& rect, Engine::Vector2 point) {
        const Engine::Vector2 max = rect.GetMax();   // below the minimum in a rectangle of negative size
        for (int i = 0; i < 2; ++i) point[i] = point[i] < rect.min[i] ? rect.min[i] : std::min(point[i], max[i]);
        return point;
    }
};

// The rectangles of interface elements. References for tweens are made by the command library's class of this name.
class RectTransformExtensions {
    using RectTransform = Engine::RectTransform;

public:
    // Upright, also where the element is turned.
    static Engine::Rect WorldRect(const RectTransform& rt);
    static bool Overlaps(const RectTransform& a, const RectTransform& b, bool allowInverse = false);   // not at an edge

    // Distances of the edges from the anchors, inwards.
    static void SetLeftAnchor(RectTransform& rt, float left);
    static void SetBottomAnchor(RectTransform& rt, float bottom);
    static void SetRightAnchor(RectTransform& rt, float right);
    static void SetTopAnchor(RectTransform& rt, float top);
    static void SetAnchors(RectTransform& rt, Engine::Vector4 anchors);   // left, bottom, right, top
};

}  // namespace Corvex::Extension
