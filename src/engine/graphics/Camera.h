#pragma once

#include <cstdint>
#include <memory>

#include "engine/scene/Component.h"

namespace Engine {

class Texture;

// Looks along +z at the layers that it shows, drawn by depth. Sizes are in world units.
class Camera : public Component {
public:
    static Handle<Camera> GetMain();   // the enabled one tagged "MainCamera"

    float orthographicSize = 6.67f;    // half the height of its view
    float depth = 0;
    std::uint32_t layers = ~0u;
    Color background = Color::Clear();
    bool clears = false;               // fills its view first
    std::shared_ptr<Texture> target;   // the screen if none

    float GetAspect() const;           // width / height
    Rect GetWorldRect() const;         // what it sees
    Vector3 ScreenToWorld(Vector2 screen) const;     // screen places are pixels from the lower left
    Vector2 WorldToScreen(Vector3 world) const;
    Vector3 ViewportToWorld(Vector2 share) const;    // 0 to 1 on each axis
    Vector2 WorldToViewport(Vector3 world) const;

    void Describe(Fields& fields) override;
};

}  // namespace Engine
