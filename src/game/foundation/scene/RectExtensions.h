#pragma once

#include <algorithm>

#include "engine/scene/Transform.h"

namespace Corvex::Extension {

class RectExtensions {
public:
    static Engine::Vector2 ClosestPoint(const Engine::Rect& rect, Engine::Vector2 point) {
        const Engine::Vector2 max = rect.GetMax();   // less than rect.min if the size is negative, which std::clamp() doesn't allow
        for (int i = 0; i < 2; ++i) point[i] = point[i] < rect.min[i] ? rect.min[i] : std::min(point[i], max[i]);
        return point;
    }
};

// Rectangles of UI elements. The command library has another class with this name, which creates references for tweens.
class RectTransformExtensions {
    using RectTransform = Engine::RectTransform;

public:
    // Ignores the rotation of the element.
    static Engine::Rect WorldRect(const RectTransform& rt);
    static bool Overlaps(const RectTransform& a, const RectTransform& b, bool allowInverse = false);   // false if they only touch

    // Set the distance between an edge of the element and the anchor of this edge. Positive values move the edge inwards.
    static void SetLeftAnchor(RectTransform& rt, float left);
    static void SetBottomAnchor(RectTransform& rt, float bottom);
    static void SetRightAnchor(RectTransform& rt, float right);
    static void SetTopAnchor(RectTransform& rt, float top);
    static void SetAnchors(RectTransform& rt, Engine::Vector4 anchors);   // order: left, bottom, right, top
};

}  // namespace Corvex::Extension
