#include "game/lessons/overlay/FTUEOverlay.h"

#include <algorithm>
#include <limits>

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

constexpr float darkness = 0.6f;
constexpr double fadeDuration = 0.25;
constexpr float aboveAll = 200, belowPopups = 90;   // camera depths

int GetLiftedLayer() {
    static const int layer = Engine::GetRenderLayer("FTUELifted");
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
    AUTHORED(fields, maskCamera, liftCamera, camera, mask, screen, anyTouch, popup, arrow);
}

void FTUEOverlay::OnCreate() { instance = this; }

void FTUEOverlay::OnDestroy() {
    FTUEManager::GetInstance()->Quit();
    Engine::TouchFilter::mayAnswer = nullptr;
}

// Called when a lesson starts. From now on, only objects for which MayAnswer() returns true react to touches.
void FTUEOverlay::Begin(const Engine::Object& lesson) {
    if (currentLesson) End(*currentLesson);
    currentLesson = &lesson;
    // A lesson that starts in a popup explains this popup, and stays in front of it. If the popup is still opening, SetTarget()
    // finds it later.
    ExpectExplainedPopup();
    if (!PopupManager::IsOpening()) StayInFrontOfExplainedPopup();
    Engine::TouchFilter::mayAnswer = [this](const SceneObject& object) { return MayAnswer(object); };
}

// Hides everything that the lesson has shown, and lets the player tap anything again.
void FTUEOverlay::End(const Engine::Object& lesson) {
    if (currentLesson != &lesson) return;
    currentLesson = nullptr;
    Engine::TouchFilter::mayAnswer = nullptr;
    StopWaiting();
    canTapTiles = false;   // only matters during lessons; without one, all tiles react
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

// Marks objects that stay bright while the rest of the screen is dark. From the next OnLateUpdate() on, a second camera draws them
// above the mask. It copies the camera that usually shows the first object, so all objects must have the same usual camera.
void FTUEOverlay::Lift(const std::vector<Object>& objects) {
    for (const Object& object : objects) {
        if (!object) continue;
        if (liftedRoots.empty()) cameraBeforeLift = FindCamera(*object);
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

// Updates what a lesson draws: the mask that darkens the game, the objects that stay bright, and the speech bubble with its arrow.
void FTUEOverlay::OnLateUpdate() {
    FadeMask();
    // The bright objects stay above the mask until it has faded out. If a popup has opened, they would cover it, so they return to
    // their usual place immediately.
    if (!isDark && (mask->GetAlpha() == 0 || IsLiftedOverPopup())) Lower();
    DrawLiftedObjectsAboveMask();

    maskCamera->SetEnabled(mask->GetAlpha() > 0);
    liftCamera->SetEnabled(!liftedRoots.empty());
    const bool isSomethingShown = currentLesson || popup->IsShown() || arrow->GetObject().IsActive();
    camera->SetEnabled(isSomethingShown);   // draws the speech bubble and the arrow
    // Keeps all other cameras from drawing the lesson, too. This is necessary in each frame, because new cameras draw everything.
    for (const auto& each : {maskCamera, liftCamera, camera}) Engine::ReserveLayersFor(*each);
}

void FTUEOverlay::FadeMask() {
    const float step = static_cast<float>(Engine::Clock::GetUnscaledDelta() / fadeDuration) * darkness;
    const float alpha = mask->GetAlpha();
    mask->SetAlpha(isDark ? std::min(darkness, alpha + step) : std::max(0.0f, alpha - step));
}

// Moves the lifted objects (those that stay bright) to a layer that is drawn above the mask. The camera for this layer copies the
// position and zoom of their usual camera, so that they stay in the same place on the screen.
void FTUEOverlay::DrawLiftedObjectsAboveMask() {
    for (const Object& root : liftedRoots) {   // repeated in each frame, because objects may get new children
        if (!root) continue;
        root->ForEachInTree([this](SceneObject& each) {
            if (each.GetLayer() == GetLiftedLayer()) return;
            lifted.push_back({each, each.GetLayer()});
            each.SetLayer(GetLiftedLayer());
        });
    }
    if (cameraBeforeLift) {
        liftCamera->orthographicSize = cameraBeforeLift->orthographicSize;
        liftCamera->GetTransform().SetPosition(cameraBeforeLift->GetTransform().GetPosition());
    }
}

// --- Touches

// From now on, the player can only tap this object. The lesson is drawn in front of the popup that it explains. Any other popup
// covers the lesson, so that the player can close it.
void FTUEOverlay::SetTarget(Object newTarget) {
    StopWaiting();   // for a tap on the previous target
    target = newTarget;
    const bool isPartOfLesson = target->GetTransform().IsChildOf(GetTransform());   // for example the speech bubble
    if (isPartOfLesson) {
        StayInFrontOfExplainedPopup();   // it may have opened since the last tap
    } else {   // the lesson explains the popup that contains the target, if any
        isExpectingExplainedPopup = false;   // popups that open from now on cover the lesson
        const auto popupOfTarget = target->GetComponentInParent<Zuzivaz::PopupBase>();
        popupBehindLesson = popupOfTarget ? Object(popupOfTarget->GetObject()) : nullptr;
    }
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

// Decides whether an object reacts to touches during a lesson. If the lesson waits for a tap on its target, nothing else does.
bool FTUEOverlay::MayAnswer(const SceneObject& object) const {
    const FTUEBehaviour* lesson = FTUEManager::GetInstance()->GetCurrent();
    const bool belongsToOverlay = object.GetTransform().IsChildOf(GetTransform());   // for example a button of the speech bubble
    if (!lesson || isBehindPopup || belongsToOverlay) return true;   // the player can use a popup that covers the lesson
    if (target) return object.GetTransform().IsChildOf(target->GetTransform());
    return !lesson->isGameBlocked || (canTapTiles && object.GetComponent<Zuzivaz::TileView>());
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

// Draws the lesson behind popups that don't belong to it, so that the player can close them. A lesson that expects a popup stays
// in front while the popup is opening.
void FTUEOverlay::GiveWayToPopups() {
    const bool isExpectedOpening = isExpectingExplainedPopup && PopupManager::IsOpening();
    // "Partner screens" are ads and other screens that don't belong to the game. DragDetector knows what covers the game.
    const bool isBehindAdOrApp = Zuzivaz::DragDetector::IsBlockedBy(Popup::UiBlocker::PartnerScreen);
    isBehindPopup = isBehindAdOrApp || (HasNewPopup() && !isExpectedOpening);
    const float depth = isBehindPopup ? belowPopups : aboveAll;
    maskCamera->depth = depth;
    liftCamera->depth = depth + 1;
    camera->depth = depth + 2;
}

// --- Places

// Returns the camera that shows the object. If there are several, returns the one that draws last.
Handle<Camera> FTUEOverlay::FindCamera(const SceneObject& object) {
    const auto& cameras = Camera::GetAll();   // in the order in which they draw
    const auto shows = [&](const Camera* each) {
        const bool drawsOnScreen = !each->target;   // and not into a texture
        return drawsOnScreen && (each->layers >> object.GetLayer() & 1);
    };
    const auto found = std::find_if(cameras.rbegin(), cameras.rend(), shows);
    return found == cameras.rend() ? Camera::GetMain() : Handle<Camera>(*found);
}

// Returns where the player sees the object, in units of the overlay's canvas, measured from the center of the screen. Another
// camera may show the object, so its corners are converted to pixels on the screen first.
Rect FTUEOverlay::GetPlace(const SceneObject& object) const {
    constexpr float highest = std::numeric_limits<float>::max();
    Vector2 min(highest), max(-highest);   // an empty rectangle, which grows with each corner
    const bool isLifted = object.GetLayer() == GetLiftedLayer();   // drawn above the mask, but in its usual place
    const auto objectCamera = isLifted ? cameraBeforeLift : FindCamera(object);
    const auto add = [&](const Engine::Transform& transform, Rect rect) {
        for (const Vector2 corner : {Vector2(0, 0), Vector2(0, 1), Vector2(1, 0), Vector2(1, 1)}) {
            const Vector3 inWorld = transform.TransformPoint(Vector3(rect.min + corner * rect.size, 0));
            const auto onScreen = objectCamera->WorldToScreen(inWorld);
            const Vector2 onCanvas = screen->GetTransform().InverseTransformPoint(camera->ScreenToWorld(onScreen));
            min = glm::min(min, onCanvas);
            max = glm::max(max, onCanvas);
        }
    };
    const Engine::Transform& transform = object.GetTransform();
    if (const Vector2 size = transform.GetSize(); size.x > 0 && size.y > 0) {
        add(transform, transform.GetRect());
    } else {
        for (const auto& picture : GetPictures(object)) add(picture->GetTransform(), picture->GetLocalBounds());
    }
    return min.x > max.x ? Rect() : Rect{min, max - min};
}

Rect FTUEOverlay::GetScreen() const {
    const Vector2 size = screen->GetTransform().GetSize(), pixels = Engine::Screen::GetSize();
    const Rect safe = Engine::Screen::GetSafeArea();
    return {(safe.min / pixels - 0.5f) * size, safe.size / pixels * size};
}

}  // namespace Corvex
