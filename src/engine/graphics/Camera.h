#pragma once

#include <cstdint>
#include <limits>
#include <memory>
#include <optional>

#include "engine/scene/Component.h"
#include "engine/scene/Fields.h"

namespace Engine {

class Texture;

// One bit for each render layer. In templates, a mask is a list of names, such as "Default, UI".
struct RenderLayerMask {
    std::uint32_t bits = ~0u;

    RenderLayerMask(std::uint32_t bits = ~0u) : bits(bits) {}
    operator std::uint32_t() const { return bits; }
};

template <>
struct FieldText<RenderLayerMask> {
    static bool Read(const FieldSource& source, RenderLayerMask& value);
};

// Shows all objects in its layers. It looks in the direction of the z axis. Cameras with a smaller `depth` draw first.
// Sizes are in world units.
class Camera : public Component {
public:
    static Handle<Camera> GetMain();   // the enabled camera with the tag "MainCamera"

    static constexpr float referenceSize = 6.67f;

    float orthographicSize = referenceSize;   // half the height of the visible area
    float depth = 0;
    RenderLayerMask layers;
    Color background = Color::Clear();
    bool clears = false;               // fills the target with the background colour before drawing
    std::shared_ptr<Texture> target;   // null for the screen
    Rect rect = {{0, 0}, {1, 1}};      // the camera draws to this part of the target; clearing always fills the whole target
    float nearClipPlane = -std::numeric_limits<float>::infinity();   // nearer objects aren't drawn
    float farClipPlane = std::numeric_limits<float>::infinity();     // objects further away aren't drawn

    Rect GetPixelRect() const;                     // `rect` in pixels
    void SetPixelRect(Rect pixels);
    float GetAspect() const;                       // width / height
    void SetAspect(float newAspect) { aspect = newAspect; }   // overrides the aspect ratio of GetPixelRect()
    Rect GetWorldRect() const;                     // the visible area
    Vector3 ScreenToWorld(Vector2 screen) const;   // `screen` is in pixels from the lower left
    Vector2 WorldToScreen(Vector3 world) const;
    Vector3 ViewportToWorld(Vector2 share) const;   // 0 to 1 on each axis
    Vector2 WorldToViewport(Vector3 world) const;

    static const std::vector<Camera*>& GetAll();   // all enabled cameras, in drawing order
    Affine GetView() const;                        // from the world to the target, where each axis goes from -1 to 1

    void Describe(Fields& fields) override;

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    Vector2 GetTargetSize() const;

    std::optional<float> aspect;
};

}  // namespace Engine
