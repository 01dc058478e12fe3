#include "engine/graphics/Canvas.h"

#include "engine/graphics/Camera.h"
#include "engine/graphics/Screen.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/World.h"

namespace Engine {
namespace {

class Canvases {
public:
    static Canvases& Get() {
        static auto& canvases = *new Canvases;
        return canvases;
    }
    std::vector<Canvas*> enabled;

private:
    Canvases() {
        // Canvases adapt to the window at the beginning of each frame, so that everything on them can also adapt before it is
        // drawn. They do it again later, because the camera may have moved.
        for (auto* phase : {&World::Get().inputPhase, &World::Get().layoutPhase}) {
            phase->Add([this] {
                for (Canvas* canvas : enabled) canvas->Fit();
            });
        }
    }
};

}  // namespace

REGISTER_COMPONENT(Canvas)
REGISTER_COMPONENT(CanvasGroup)

void Canvas::Describe(Fields& fields) {
    LIST_FIELDS(fields, camera, overridesSorting, sortingLayer, sortingOrder);
}

void Canvas::OnEnable() {
    Canvases::Get().enabled.push_back(this);
    Fit();
}

void Canvas::OnDisable() { std::erase(Canvases::Get().enabled, this); }

// Returns the outermost canvas that contains this one. That can be the canvas itself.
Handle<Canvas> Canvas::GetRoot() const {
    Handle<Canvas> root;
    for (const SceneObject* at = &GetObject(); at; at = at->GetParent()) {
        if (const auto canvas = at->GetComponent<Canvas>()) root = canvas;
    }
    return root;
}

// A canvas is the root of a user interface. This function lets it fill the view of its camera. Called in each frame, because the
// size of the window and the camera can change.
void Canvas::Fit() {
    if (GetRoot() != this) return;   // a canvas inside another canvas keeps its own size
    const Handle<Camera> seenBy = camera ? camera : Camera::GetMain();   // null if there is no camera yet
    const float aspect = seenBy ? seenBy->GetAspect() : Screen::GetSize().x / Screen::GetSize().y;
    const float height = 2 * (seenBy ? seenBy->orthographicSize : Camera::referenceSize);
    const Vector2 view = {height * aspect, height};   // in world units
    // User interfaces are designed for at least 750 × 1334 canvas units. So the unit is just small enough for that.
    const float unit = std::min(view.x / referenceSize.x, view.y / referenceSize.y);   // the size of a canvas unit in the world

    Transform& transform = GetTransform();
    transform.SetSize(view / unit);
    const Transform* parent = transform.GetParent();
    const Vector3 scale = Vector3(unit) / (parent ? parent->GetWorldScale() : Vector3(1));
    // Usually, nothing has changed. Setting the same value again would take time, because everything on the canvas moves with it.
    if (transform.GetLocalScale() != scale) transform.SetLocalScale(scale);
    if (seenBy) MoveToMiddleOfView(*seenBy);
}

// Moves and rotates the canvas, so that the camera sees it in the middle of its view. The canvas keeps its distance from the
// camera.
void Canvas::MoveToMiddleOfView(const Camera& seenBy) {
    Transform& transform = GetTransform();
    const Vector3 center = {Vector2(seenBy.GetTransform().GetPosition()), transform.GetPosition().z};
    if (transform.GetPosition() != center) transform.SetPosition(center);
    const Quaternion rotation = seenBy.GetTransform().GetRotation();
    if (transform.GetRotation() != rotation) transform.SetRotation(rotation);
}

float Canvas::GetScaleFactor() {
    const Vector2 scale = Screen::GetSize() / referenceSize;
    return std::min(scale.x, scale.y);
}

void CanvasGroup::Describe(Fields& fields) {
    LIST_FIELDS(fields, alpha, isInteractable, blocksRaycasts, ignoresParentGroups);
}

}  // namespace Engine
