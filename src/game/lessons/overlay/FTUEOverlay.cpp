#include "game/lessons/overlay/FTUEOverlay.h"

#include <algorithm>
#include <limits>
#include <ranges>

#include "engine/core/Clock.h"
#include "engine/graphics/OwnLayers.h"
#include "engine/graphics/Particles.h"
#include "engine/graphics/Screen.h"
#include "engine/input/Input.h"
#include "engine/input/TouchFilter.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/scene/RenderLayers.h"
#include "engine/ui/ScrollView.h"
#include "game/foundation/commands/Commands.h"
#include "game/play/views/TileView.h"
#include "game/popups/framework/PopupManager.h"
#include "game/tutorials/FTUEManager.h"
#include "game/widgets/input/DragDetector.h"

namespace Corvex {

using CommandLibrary::Commands;
using Engine::Camera;
using Engine::Handle;
using Engine::Rect;
using Engine::SceneObject;
using Engine::Vector2;
using Engine::Vector3;
using Popup::PopupManager;

REGISTER_COMPONENT(FTUEOverlay)

Handle<FTUEOverlay> FTUEOverlay::instance;

namespace {

constexpr float darkness = 0.5f;
constexpr double fadeDuration = 0.25;
constexpr float aboveAll = 200, belowPopups = 90;   // camera depths

int GetLiftedLayer() {
    static const int layer = Engine::GetRenderLayer("FTUELifted");
    return layer;
}

int GetLayerForTesters() {
    static const int layer = Engine::GetRenderLayer("DebugMenu");
    return layer;
}

Handle<SceneObject> FindCurrentPopup() {
    const auto popup = PopupManager::IsNull() ? nullptr : PopupManager::GetInstance().GetCurrentPopup();
    return popup ? Handle<SceneObject>(popup->GetObject()) : nullptr;
}

// Returns the parts of an object that determine its size on the screen: its tap area if it has one, and otherwise
// all graphics except particles.
std::vector<Handle<Engine::Graphic>> GetPictures(const SceneObject& object) {
    if (const auto area = object.GetComponent<Engine::TapArea>()) return {area};
    auto pictures = object.GetComponentsInChildren<Engine::Graphic>();
    std::erase_if(pictures, [](const auto& each) { return dynamic_cast<Engine::ParticleEmitter*>(each.Get()); });
    return pictures;
}

}  // namespace

FTUEOverlay& FTUEOverlay::GetInstance() {
    if (!instance) SceneObject::Instantiate("FTUEManager").KeepAcrossScenes();
    return *instance;
}

void FTUEOverlay::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, maskCamera, liftCamera, camera, mask, screen, anyTouch, popup, arrow);
}

void FTUEOverlay::OnCreate() { instance = this; }

void FTUEOverlay::OnDestroy() {
    FTUEManager::GetInstance()->Quit();
    Engine::TouchFilter::mayAnswer = nullptr;
}

// Called when a tutorial (`lesson`) starts.
void FTUEOverlay::Begin(const Engine::Object& lesson) {
    if (currentLesson) End(*currentLesson);
    currentLesson = &lesson;
    // If a popup is open, the tutorial explains it, and is drawn in front of it. If the popup is still opening, the tutorial calls
    // StayInFrontOfExplainedPopup() later, when it shows its first speech bubble.
    ExpectExplainedPopup();
    if (!PopupManager::IsOpening()) StayInFrontOfExplainedPopup();
    // From now on, the tutorial decides which objects react to touches.
    Engine::TouchFilter::mayAnswer = [this](const SceneObject& object) { return MayAnswer(object); };
}

// Called when a tutorial (`lesson`) ends. Hides everything that it has shown, and lets the player tap anything again.
void FTUEOverlay::End(const Engine::Object& lesson) {
    if (currentLesson != &lesson) return;   // another tutorial has already started
    currentLesson = nullptr;
    Engine::TouchFilter::mayAnswer = nullptr;
    StopWaiting();
    canTapTilesInBlockedGame = false;
    isDark = false;
    arrow->Hide();
    StopAllRoutines();
    if (IsActiveAndEnabled()) Commands::RunOnUnscaled(popup->Hide(), *this);
}

// --- Darkness

// Shows or hides the mask that darkens the screen. It fades in OnLateUpdate().
void FTUEOverlay::Darken(bool isNowDark) {
    if (isNowDark && !isDark) Lower();   // undo the calls of Lift() for the previous mask
    isDark = isNowDark;
}

// A tutorial can darken the screen with a mask. Keeps some objects bright, by drawing them above the mask from the next frame on.
void FTUEOverlay::Lift(const std::vector<Object>& objects) {
    for (const Object& object : objects) {
        if (!object) continue;
        // Another camera will draw the objects. It copies the position and zoom of the camera that draws them now. That must be the
        // same camera for all of them, so it's enough to ask the first object.
        const bool isFirst = liftedRoots.empty();
        if (isFirst) cameraBeforeLift = FindCamera(*object);
        liftedRoots.push_back(object);
    }
}

// Whether a lifted object is drawn in front of a popup that should cover it.
bool FTUEOverlay::IsLiftedOverPopup() const {
    const Object popup = FindCurrentPopup();
    return popup && std::ranges::any_of(liftedRoots, [&](const Object& each) {
        return each && !each->GetTransform().IsChildOf(popup->GetTransform());
    });
}

// Draws all lifted objects in their usual layers again, below the mask.
void FTUEOverlay::Lower() {
    for (const Lifted& each : lifted) {
        const bool isStillLifted = each.object && each.object->GetLayer() == GetLiftedLayer();
        if (isStillLifted) each.object->SetLayer(each.originalLayer);
    }
    lifted.clear();
    liftedRoots.clear();
}

// Called in each frame. Updates what a tutorial draws above the game: a mask that darkens the screen, objects that stay bright, and
// a speech bubble with an arrow. Each of these three has its own camera.
void FTUEOverlay::OnLateUpdate() {
    FadeMask();
    const bool isMaskGone = mask->GetAlpha() == 0;
    // The bright objects stay above the mask until it has faded out, unless they cover a popup that has just opened.
    const bool mustLowerObjects = !isDark && (isMaskGone || IsLiftedOverPopup());
    if (mustLowerObjects) Lower();
    DrawLiftedObjectsAboveMask();

    maskCamera->SetEnabled(!isMaskGone);
    liftCamera->SetEnabled(!liftedRoots.empty());
    const bool hasBubbleOrArrow = popup->IsShown() || arrow->GetObject().IsActive();
    camera->SetEnabled(currentLesson || hasBubbleOrArrow);
    // Keeps all other cameras from drawing the tutorial, too. This is necessary in each frame, because new cameras draw everything.
    for (const auto& each : {maskCamera, liftCamera, camera}) Engine::ReserveLayersFor(*each);
}

void FTUEOverlay::FadeMask() {
    const float step = static_cast<float>(Engine::Clock::GetUnscaledDelta() / fadeDuration) * darkness;
    const float alpha = mask->GetAlpha();
    mask->SetAlpha(isDark ? std::min(darkness, alpha + step) : std::max(0.0f, alpha - step));
}

// Called in each frame. A tutorial can darken the screen with a mask, but keep some objects bright. These are "lifted": they move
// to a layer that is drawn above the mask.
void FTUEOverlay::DrawLiftedObjectsAboveMask() {
    for (const Object& root : liftedRoots) {
        if (!root) continue;
        root->ForEachInTree([this](SceneObject& each) {   // finds new children, too
            if (each.GetLayer() == GetLiftedLayer()) return;
            lifted.push_back({each, /*originalLayer=*/each.GetLayer()});
            each.SetLayer(GetLiftedLayer());
        });
    }
    // `liftCamera` draws this layer. It copies the objects' usual camera, so that they stay in the same place on the screen.
    if (cameraBeforeLift) {
        liftCamera->orthographicSize = cameraBeforeLift->orthographicSize;
        liftCamera->GetTransform().SetPosition(cameraBeforeLift->GetTransform().GetPosition());
    }
}

// --- Touches

// Called when a tutorial wants the player to tap an object. From now on, they can't tap anything else. Also finds out whether the
// tutorial explains a popup. It is drawn in front of this popup, but all other popups cover it, so that the player can close them.
void FTUEOverlay::SetTarget(Object newTarget) {
    StopWaiting();   // for a tap on the previous target
    target = newTarget;
    const bool belongsToTutorial = target->GetTransform().IsChildOf(GetTransform());   // for example the speech bubble
    if (belongsToTutorial) {
        // The object doesn't tell which popup the tutorial explains. If the player's last tap has opened a popup, it is this one.
        StayInFrontOfExplainedPopup();
        return;
    }
    // The tutorial explains the popup that contains the object, if there is one.
    const auto popupOfTarget = target->GetComponentInParent<Zuzivaz::PopupBase>();
    popupBehindLesson = popupOfTarget ? Object(popupOfTarget->GetObject()) : nullptr;
    isExpectingExplainedPopup = false;   // popups that open from now on cover the tutorial
}

Handle<Engine::Button> FTUEOverlay::AwaitAnyTouch() {
    SetTarget(anyTouch->GetObject());
    anyTouch->GetObject().SetActive(true);
    return anyTouch;
}

// Tells whether a finger is on the object. Unlike a click, this also works if the invisible button of AwaitAnyTouch() covers the
// object.
bool FTUEOverlay::IsTouched(const SceneObject& object) const {
    const Rect place = GetPlace(object);
    return std::ranges::any_of(Engine::Input::GetTouches(), [&](const Engine::Touch& touch) {
        return place.Contains(screen->GetTransform().InverseTransformPoint(camera->ScreenToWorld(touch.position)));
    });
}

void FTUEOverlay::StopWaiting() {
    target = nullptr;
    anyTouch->GetObject().SetActive(false);
}

// Called when the player touches an object during a tutorial. Returns true if the object may react to the touch.
bool FTUEOverlay::MayAnswer(const SceneObject& object) const {
    const FTUEBehaviour* tutorial = FTUEManager::GetInstance()->GetCurrent();
    if (!tutorial) return true;
    if (object.GetLayer() == GetLayerForTesters()) return true;   // the menu for testers is in front of everything
    if (isBehindPopup) return true;   // a popup covers the tutorial, and the player has to be able to close it
    const bool belongsToTutorial = object.GetTransform().IsChildOf(GetTransform());   // for example a button of the speech bubble
    if (belongsToTutorial) return true;
    // If the tutorial waits until the player taps a certain object, only this object and its parts react.
    if (target) return object.GetTransform().IsChildOf(target->GetTransform());
    if (!tutorial->isGameBlocked) return true;
    // Some tutorials block everything except the tiles of a level.
    return canTapTilesInBlockedGame && object.GetComponent<Zuzivaz::TileView>();
}

void FTUEOverlay::OnUpdate() {
    FTUEManager::GetInstance()->Update(Engine::Clock::GetUnscaledDelta());
    GiveWayToPopups();
}

// If the lesson has just led the player to a popup, the lesson explains the popup that is now on top, and is drawn in front of it.
void FTUEOverlay::StayInFrontOfExplainedPopup() {
    if (!isExpectingExplainedPopup) return;
    isExpectingExplainedPopup = false;
    popupBehindLesson = FindCurrentPopup();
}

void FTUEOverlay::LetPopupsCoverLesson() {
    isExpectingExplainedPopup = false;
    popupBehindLesson = nullptr;
}

bool FTUEOverlay::HasNewPopup() const {
    const Object current = FindCurrentPopup();
    return current && current != popupBehindLesson;
}

// Tells whether the player can tap the object: no popup covers it, and it hasn't been scrolled out of view.
bool FTUEOverlay::CanTouch(const SceneObject& object) const {
    const Object popup = FindCurrentPopup();
    if (popup && !object.GetTransform().IsChildOf(popup->GetTransform())) return false;
    const Vector2 middle = GetPlace(object).GetCenter();
    const auto list = object.GetComponentInParent<Engine::ScrollView>();
    return GetScreen().Contains(middle) && (!list || GetPlace(list->GetObject()).Contains(middle));
}

// Called in each frame. A tutorial is drawn in front of the game, and of the popup that it explains. But any other popup, such as
// "Connection lost", has to cover the tutorial, so that the player can close it.
void FTUEOverlay::GiveWayToPopups() {
    // HasNewPopup() is also true while the popup that the tutorial explains next is still opening.
    const bool isExplainedPopupOpening = isExpectingExplainedPopup && PopupManager::IsOpening();
    const bool isOtherPopupOpen = HasNewPopup() && !isExplainedPopupOpening;
    // An ad or another app ("partner screen") can also cover the tutorial. It blocks drags, too, so DragDetector knows about it.
    const bool isBehindAdOrApp = Zuzivaz::DragDetector::IsBlockedBy(Popup::UiBlocker::PartnerScreen);
    isBehindPopup = isBehindAdOrApp || isOtherPopupOpen;
    // Cameras with a higher depth draw later.
    const float depth = isBehindPopup ? belowPopups : aboveAll;
    maskCamera->depth = depth;
    liftCamera->depth = depth + 1;
    camera->depth = depth + 2;
}

// --- Places

// Returns the camera that shows the object on the screen. If there are several, returns the one that draws last.
Handle<Camera> FTUEOverlay::FindCamera(const SceneObject& object) {
    for (Camera* each : Camera::GetAll() | std::views::reverse) {   // begins with the camera that draws last
        const bool drawsOnScreen = !each->target;   // the others draw into a texture
        const bool drawsObject = each->layers >> object.GetLayer() & 1;   // `layers` has a bit for each layer
        if (drawsOnScreen && drawsObject) return *each;
    }
    return Camera::GetMain();
}

// Returns where the player sees an object, as a rectangle around it. The rectangle is measured from the center of the screen, in
// the units in which tutorials place their arrow and speech bubble.
Rect FTUEOverlay::GetPlace(const SceneObject& object) const {
    // While a tutorial keeps the object bright ("lifted"), the tutorial's own camera draws it. The object's usual camera still
    // shows where it is on the screen.
    const bool isLifted = object.GetLayer() == GetLiftedLayer();
    const auto objectCamera = isLifted ? cameraBeforeLift : FindCamera(object);
    // Different cameras show the object and the tutorial. So positions are first converted to pixels on the screen.
    const auto toTutorial = [&](Vector3 positionInWorld) -> Vector2 {
        const auto pixel = objectCamera->WorldToScreen(positionInWorld);
        return screen->GetTransform().InverseTransformPoint(camera->ScreenToWorld(pixel));
    };

    constexpr float highest = std::numeric_limits<float>::max();
    Vector2 min(highest), max(-highest);   // as long as nothing was added, min is greater than max
    const auto add = [&](const Engine::Transform& transform, Rect rect) {
        for (const Vector2 corner : {Vector2(0, 0), Vector2(0, 1), Vector2(1, 0), Vector2(1, 1)}) {
            const Vector2 position = toTutorial(transform.TransformPoint(Vector3(rect.min + corner * rect.size, 0)));
            min = glm::min(min, position);
            max = glm::max(max, position);
        }
    };
    const Vector2 size = object.GetTransform().GetSize();
    const bool hasSize = size.x > 0 && size.y > 0;
    if (hasSize) {
        add(object.GetTransform(), object.GetTransform().GetRect());
    } else {
        for (const auto& picture : GetPictures(object)) add(picture->GetTransform(), picture->GetLocalBounds());
    }
    const bool isNothingVisible = min.x > max.x;
    return isNothingVisible ? Rect() : Rect{min, max - min};
}

Rect FTUEOverlay::GetScreen() const {
    const Vector2 size = screen->GetTransform().GetSize(), pixels = Engine::Screen::GetSize();
    const Rect safe = Engine::Screen::GetSafeArea();
    return {(safe.min / pixels - 0.5f) * size, safe.size / pixels * size};
}

}  // namespace Corvex
