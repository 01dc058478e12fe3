#pragma once

#include <cstdint>
#include <limits>
#include <memory>
#include <optional>

#include "engine/scene/Component.h"
#include "engine/scene/Fields.h"

namespace Engine {

class Texture;

// One bit for each render layer. Authored as "Default, UI".
struct RenderLayerMask {
    std::uint32_t bits = ~0u;

    RenderLayerMask(std::uint32_t bits = ~0u) : bits(bits) {}
    operator std::uint32_t() const { return bits; }
};

template <>
struct FieldText<RenderLayerMask> {
    static bool Read(const FieldSource& source, RenderLayerMask& value);
};

// Looks along +z at the layers that it shows, drawn by depth. Sizes are in world units.
class Camera : public Component {
public:
    static Handle<Camera> GetMain();   // the enabled one tagged "MainCamera"

    static constexpr float referenceSize = 6.67f;

    float orthographicSize = referenceSize;   // half the height of its view
    float depth = 0;
    RenderLayerMask layers;
    Color background = Color::Clear();
    bool clears = false;               // fills its view first
    std::shared_ptr<Texture> target;   // the screen if none
    Rect rect = {{0, 0}, {1, 1}};      // the share of it that it fills; one that clears fills all
    float nearClipPlane = -std::numeric_limits<float>::infinity();   // what is nearer isn't drawn …
    float farClipPlane = std::numeric_limits<float>::infinity();     // … nor what is further

    Rect GetPixelRect() const;                     // `rect` in pixels
    void SetPixelRect(Rect pixels);
    float GetAspect() const;                       // width / height
    void SetAspect(float newAspect) { aspect = newAspect; }   // in place of that of its pixels
    Rect GetWorldRect() const;                     // what it sees
    Vector3 ScreenToWorld(Vector2 screen) const;   // screen places are pixels from the lower left
    Vector2 WorldToScreen(Vector3 world) const;
    Vector3 ViewportToWorld(Vector2 share) const;   // 0 to 1 on each axis
    Vector2 WorldToViewport(Vector3 world) const;

    static const std::vector<Camera*>& GetAll();   // enabled ones, in the order in which they draw
    Affine GetView() const;                        // from the world to its target: -1 to 1 on each axis

    void Describe(Fields& fields) override;

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    Vector2 GetTargetSize() const;

    std::optional<float> aspect;
};

}  // namespace Engine
