#include "engine/input/Pick.h"

#include <ranges>

#include "engine/graphics/Camera.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/DisplayList.h"
#include "engine/graphics/Image.h"
#include "engine/input/Input.h"

namespace Engine {
namespace {

// An object with the scale 0 can't be touched. Without this check, it would seem to cover the whole screen.
bool IsShrunkToNothing(const Transform& transform) {
    const auto& axes = transform.GetToWorld().linear;
    return glm::dot(axes[0], axes[0]) < 1e-12f || glm::dot(axes[1], axes[1]) < 1e-12f;
}

// An object can have a TapArea, so that it also receives touches beside its picture. Returns whether the point is in this area.
bool IsInTapArea(const SceneObject& object, Vector2 point) {
    const auto area = object.GetComponent<TapArea>();
    return area && area->IsActiveAndEnabled() && area->GetLocalBounds().Contains(point);
}

// Returns true if a touch at this point hits a graphic. An object can have a TapArea, an invisible rectangle that makes it easier
// to hit than its picture alone.
bool IsAt(const Graphic& graphic, Vector3 world) {
    if (IsShrunkToNothing(graphic.GetTransform())) return false;
    const Vector2 point = graphic.GetTransform().InverseTransformPoint(world);
    // The TapArea belongs to the object's first graphic, usually its picture, as if the picture were larger.
    const bool isFirstGraphic = graphic.GetComponent<Graphic>() == &graphic;
    if (isFirstGraphic && IsInTapArea(graphic.GetObject(), point)) return true;
    // The TapArea is a graphic, too, but it only counts together with the first one.
    const bool isTapArea = graphic.GetComponent<TapArea>().Get() == &graphic;
    if (isTapArea) return false;
    return graphic.IsRaycastTarget() && graphic.GetLocalBounds().Contains(point);
}

// Returns false if the point is hidden by a mask, or by one of the masks above it in the tree. Only the rectangle of a mask counts,
// even if the mask has the shape of a picture. `mask` is its index in the list, or -1 if there is none.
bool IsShown(const DisplayList& list, int mask, Vector3 world) {
    for (; mask >= 0; mask = list.GetMasks()[mask].outer) {
        const Transform& window = list.GetMasks()[mask].mask->GetTransform();
        if (!window.GetRect().Contains(window.InverseTransformPoint(world))) return false;
    }
    return true;
}

// Returns true if touches go through the object to what is behind it, because of a CanvasGroup above the object.
bool LetsTouchesThrough(const SceneObject& object) {
    for (const SceneObject* at = &object; at; at = at->GetParent()) {
        const auto group = at->GetComponent<CanvasGroup>();
        if (!group || !group->IsEnabled()) continue;
        if (!group->blocksRaycasts) return true;
        if (group->ignoresParentGroups) return false;
    }
    return false;
}

// Returns true if the camera draws to this point of the screen. Other cameras only draw to another part of the screen, or to a
// texture, which the player can't touch.
bool DrawsTo(const Camera& camera, Vector2 screen) {
    if (camera.target) return false;   // a texture
    // A finger can also touch the upper edge of the screen, which Contains() excludes.
    const bool fillsScreen = camera.rect == Rect({0, 0}, {1, 1});
    return fillsScreen || camera.GetPixelRect().Contains(screen);
}

// Returns the object that a touch at this point of the screen hits, of those that this camera shows. If there are several, returns
// the one in front. Returns null if there is none.
SceneObject* PickFrom(const DisplayList& list, const Camera& camera, Vector2 screen) {
    const Vector2 place = camera.ScreenToWorld(screen);
    for (const auto& item : list.GetItems() | std::views::reverse) {   // from front to back
        SceneObject& object = item.graphic->GetObject();
        const bool isSeenByCamera = (camera.layers >> object.GetLayer()) & 1;
        if (!isSeenByCamera) continue;
        const Vector3 touched = {place, object.GetTransform().GetPosition().z};
        const bool isHit = IsAt(*item.graphic, touched) && IsShown(list, item.mask, touched) && !LetsTouchesThrough(object);
        if (isHit) return &object;
    }
    return nullptr;
}

}  // namespace

// Finds out what the player touches at this point of the screen. Returns the object in front, and the camera that shows it. Both
// are null if there is nothing to touch.
Picked Pick(Vector2 screen) {
    const DisplayList& list = DisplayList::Refresh();   // all visible pictures and texts
    for (Camera* camera : Camera::GetAll() | std::views::reverse) {   // the last camera draws over all others
        if (!DrawsTo(*camera, screen)) continue;
        if (SceneObject* object = PickFrom(list, *camera, screen)) return {object, camera};
    }
    return {};
}

}  // namespace Engine
