#pragma once

#include <vector>

#include "engine/graphics/Camera.h"
#include "engine/scene/Component.h"

// Components that adapt an object to the screen or to other objects.
namespace Corvex {

// Gives the object the size of its image.
class AutoSizeUpdater : public Engine::Component {
protected:
    void OnCreate() override;
};

// Moves an object to its anchors. If the object has a canvas, assigns the main camera to the canvas instead.
class ResetPositionOnAwake : public Engine::Component {
protected:
    void OnCreate() override;
};

// Zooms an orthographic camera out when `baseTransform` moves away, and in when it comes closer.
class OrthographicSizeUpdater : public Engine::Component {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnLateUpdate() override;

private:
    Engine::Handle<Engine::Transform> baseTransform;
    Engine::Handle<Engine::Camera> cam;
    float baseDistance = 1, baseSize = 1;
};

// Makes an object as wide as the screen.
class TransformToResolutionResizer : public Engine::Component {
protected:
    void OnCreate() override;
};

// Moves an object outwards if the screen is wider than the reference screen, and inwards if the screen is narrower.
class TransformToResolutionSetter : public Engine::Component {
protected:
    void OnCreate() override;
};

// Draws an object above its siblings.
class PutToBottomComponent : public Engine::Component {
protected:
    void OnEnable() override;
};

namespace Zuzivaz {

// Arranges objects on an arc. Objects at both ends are lower, and tilted outwards.
class CurvedLayoutAddOn : public Engine::Component {
public:
    void Describe(Engine::Fields& fields) override;
    void OnFieldsChanged() override;

private:
    std::vector<Engine::Handle<Engine::SceneObject>> objects;
    float curveFactor = 0, yOffset = 0;   // rotation in degrees, and vertical offset, from one object to the next
};

// Sets the size of layout elements to 0 while the objects that they belong to are inactive.
class LayoutGroupSizeController : public Engine::Component {
public:
    struct ResizableLayoutElement {
        Engine::Handle<Engine::Transform> resizableTransform;
        Engine::Handle<Engine::SceneObject> resizeReferenceGO;
        Engine::Vector2 baseSize = {0, 0};

        void Describe(Engine::Fields& fields);
    };

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnLateUpdate() override;

private:
    std::vector<ResizableLayoutElement> elements;
};

}  // namespace Zuzivaz
}  // namespace Corvex
