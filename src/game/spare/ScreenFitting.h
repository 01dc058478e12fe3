#pragma once

#include <vector>

#include "engine/graphics/Camera.h"
#include "engine/scene/Component.h"

// Parts that fit an object to the screen, or to others, once or each frame.
namespace Corvex {

// Gives a rectangle the size of its picture.
class AutoSizeUpdater : public Engine::Component {
protected:
    void OnCreate() override;
};

// Puts an object into the middle; a canvas before the main camera.
class ResetPositionOnAwake : public Engine::Component {
protected:
    void OnCreate() override;
};

// Lets a flat camera zoom as if it followed an object into the depth.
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

// Makes an object as wide as the screen is.
class TransformToResolutionResizer : public Engine::Component {
protected:
    void OnCreate() override;
};

// Moves an object outwards by what the screen is wider than that for which it was made.
class TransformToResolutionSetter : public Engine::Component {
protected:
    void OnCreate() override;
};

// Draws an object over its siblings.
class PutToBottomComponent : public Engine::Component {
protected:
    void OnEnable() override;
};

namespace Zuzivaz {

// Places a row of objects on a shallow arc: further from the middle they stand lower, and lean outwards.
class CurvedLayoutAddOn : public Engine::Component {
public:
    void Describe(Engine::Fields& fields) override;
    void OnFieldsChanged() override;

private:
    std::vector<Engine::Handle<Engine::SceneObject>> objects;
    float curveFactor = 0, yOffset = 0;   // degrees, and units, for each place
};

// Takes the room of elements away while what they stand for isn't shown.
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
