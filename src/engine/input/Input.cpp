#include "engine/input/Input.h"

#include <algorithm>
#include <limits>
#include <map>

#include "engine/core/Barrier.h"
#include "engine/core/Clock.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Screen.h"
#include "engine/input/Pick.h"
#include "engine/input/TapSeries.h"
#include "engine/input/Touches.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/World.h"

namespace Engine {

REGISTER_COMPONENT(TapArea)

namespace {

// Slow fingers slip further while they tap. So if a finger has been pressing a control for at least `slowTapSeconds`, a drag only
// begins after this share, which is larger than `tapShare`.
constexpr double slowTapSeconds = 0.2;
constexpr float slowTapShare = 1.0f / 25;

// Calls a method of all active components of an object that implement the interface `Handler`. If one of them throws, Guard() logs
// the error, and the others are still called.
template <class Handler, class... Taken, class... Args>
void Tell(const Handle<SceneObject>& object, void (Handler::*method)(Taken...), const Args&... args) {
    if (!object) return;
    const auto components = object->GetComponents();   // a copy, because handlers may add or remove components
    for (auto& component : components) {
        auto* handler = component->IsActiveAndEnabled() ? dynamic_cast<Handler*>(component.get()) : nullptr;
        if (handler) Guard([&] { (handler->*method)(args...); }, component->GetTypeName());
    }
}

// Returns whether `part` is the object itself, or anywhere below it in the tree.
bool IsPartOf(const SceneObject* part, const SceneObject& object) {
    while (part && part != &object) part = part->GetParent();
    return part != nullptr;
}

// Remembers what the player has clicked last. If this was the first tap of a double tap, and something else has appeared at its
// place, for example because a popup has closed, the second tap mustn't press it. The player hasn't noticed it yet.
struct LastClick {
    Handle<SceneObject> object;
    Vector2 place = {0, 0};
    double time = -std::numeric_limits<double>::infinity();

    // Returns true if a touch that begins now at this position is such a second tap. `touched` is what it would click.
    bool WasMeantForOther(const Handle<SceneObject>& touched, Vector2 position) const {
        constexpr double doubleTap = 0.4;
        constexpr float sameFinger = 0.1f;   // share of the screen's shorter side
        const Vector2 screen = Screen::GetSize();
        const bool isNear = glm::distance(position, place) < std::min(screen.x, screen.y) * sameFinger;
        const bool isDoubleTap = isNear && Clock::GetWatchedTime() - time <= doubleTap;
        if (!isDoubleTap || touched == object) return false;
        return FindHandler<IPointerClickHandler>(Pick(place).object.Get()) != object.Get();
    }
};
LastClick lastClick;
TapSeries tapSeries;
std::optional<double> tapStart;   // see Input::GetTapStart()

// Follows one finger, and calls the handlers of the objects that it touches.
class Pointer {
public:
    const PointerEvent& GetEvent() const { return event; }

    // Called in each frame as long as the finger touches the screen, and once more when it is lifted.
    void Follow(const Touch& touch) {
        event.touch = touch;
        if (touch.phase == TouchPhase::Stationary) return;   // handlers are only called when the finger does something
        const Picked picked = touch.phase == TouchPhase::Canceled ? Picked{} : FindTouched();
        event.target = picked.object;
        if (touch.phase == TouchPhase::Began) camera = picked.camera ? picked.camera : Camera::GetMain();
        if (camera) event.worldPosition = GetWorldPosition(touch.position);
        Hover(event.target);
        if (touch.phase == TouchPhase::Began) Press();
        if (touch.delta != Vector2(0)) Drag();
        if (touch.phase == TouchPhase::Ended || touch.phase == TouchPhase::Canceled) Release();
    }

    // Called before the touched object is told that it is pressed. The finger can still drag.
    void PreventPress() { event.pressed = clicked = nullptr; }

private:
    // Returns what the finger touches. Controls shrink while they are pressed, so a finger at the edge of the pressed control still
    // touches it, unless a drag has begun.
    Picked FindTouched() const {
        const Vector2 finger = event.touch.position;
        const Picked picked = Pick(finger);
        const bool hasLeft = event.pressed && !IsPartOf(picked.object.Get(), *event.pressed);
        if (!hasLeft || !camera || event.isDragging) return picked;
        constexpr float shrinkage = 0.15f;
        const Vector2 middle = camera->WorldToScreen(event.pressed->GetTransform().GetPosition());
        const Picked nearer = Pick(glm::mix(finger, middle, shrinkage));
        return IsPartOf(nearer.object.Get(), *event.pressed) ? nearer : picked;
    }
    Vector3 GetWorldPosition(Vector2 screen) const { return {Vector2(camera->ScreenToWorld(screen)), 0}; }

    // Tells objects that the finger has moved onto them, or away from them. This includes the parents of the touched object.
    // Parents that contain both the last object and the next one aren't told, because the finger is still on them.
    void Hover(const Handle<SceneObject>& next) {
        const Handle<SceneObject> last = std::exchange(hovered, next);
        if (last == next) return;
        for (SceneObject* at = last.Get(); at && !IsPartOf(next.Get(), *at); at = at->GetParent()) {
            Tell(at, &IPointerExitHandler::OnPointerExit, event);
        }
        for (SceneObject* at = next.Get(); at && !IsPartOf(last.Get(), *at); at = at->GetParent()) {
            Tell(at, &IPointerEnterHandler::OnPointerEnter, event);
        }
    }

    // Called when a finger touches the screen. Finds the objects that react to it. Often the touched object is only a part of them,
    // for example the text of a button.
    void Press() {
        pressTime = Clock::GetWatchedTime();
        SceneObject* target = event.target.Get();
        clicked = FindHandler<IPointerClickHandler>(target);
        dragged = FindHandler<IDragHandler>(target);
        event.pressed = FindHandler<IPointerDownHandler>(target);
        // An object that only reacts to clicks also counts as pressed. If it shrinks now, FindTouched() still finds it at its old
        // edge.
        if (!event.pressed) event.pressed = clicked;
        if (clicked && lastClick.WasMeantForOther(clicked, event.touch.position)) PreventPress();

        const auto selected = Input::GetSelected();   // for example a text field; a touch beside it ends the typing
        if (selected && !IsPartOf(target, *selected)) Input::SetSelected(nullptr);
        Tell(dragged, &IPotentialDragHandler::OnPotentialDrag, event);
        Tell(event.pressed, &IPointerDownHandler::OnPointerDown, event);
    }

    // Called when the finger has moved. Fingers also move a little during a tap, so a drag only begins after a certain distance.
    void Drag() {
        const Vector2 screen = Screen::GetSize();
        const bool isSlowTap = event.pressed && Clock::GetWatchedTime() - pressTime >= slowTapSeconds;
        const float minDistance = std::min(screen.x, screen.y) * (isSlowTap ? slowTapShare : tapShare);
        const Vector2 start = event.touch.startPosition, movement = event.touch.position - start;
        const bool isDragBeginning = !event.isDragging && glm::length(movement) > minDistance;
        if (isDragBeginning) {
            // The finger may already be further away. A list then scrolls by the whole movement beyond `minDistance`.
            const Vector2 dragStart = start + glm::normalize(movement) * minDistance;
            BeginDrag(dragStart);
        }
        if (event.isDragging) Tell(dragged, &IDragHandler::OnDrag, event);
    }

    // Called when the finger has moved too far for a tap. `place` is the point on the screen where that happened. The finger may
    // already be further away.
    void BeginDrag(Vector2 place) {
        event.isDragging = true;
        // If the player drags a list by one of its buttons, the button is released, and not clicked later.
        if (dragged && dragged != event.pressed) ReleasePressed();
        PointerEvent begin = event;
        if (camera) begin.worldPosition = GetWorldPosition(place);
        Tell(dragged, &IBeginDragHandler::OnBeginDrag, begin);
    }

    // Reports that the pressed object was released, but not clicked. This also happens when a drag begins, so that the
    // player can scroll a list by dragging its buttons.
    void ReleasePressed() {
        Tell(event.pressed, &IPointerUpHandler::OnPointerUp, event);
        event.pressed = clicked = nullptr;
    }

    // Called when the finger is lifted, or when the touch is cancelled, for example because the window has lost the focus. It was a
    // click if the finger is still on the same object. A cancelled touch has no target, so it is never a click.
    void Release() {
        const Handle<SceneObject> clickable = clicked;   // ReleasePressed() clears `clicked`
        ReleasePressed();
        const bool isClick = clickable && clickable == FindHandler<IPointerClickHandler>(event.target.Get());
        if (isClick) {
            lastClick = {.object = clickable, .place = event.touch.position, .time = Clock::GetWatchedTime()};
            tapStart = pressTime;
            Tell(clickable, &IPointerClickHandler::OnPointerClick, event);
            tapStart.reset();
        }
        if (event.isDragging) Tell(dragged, &IEndDragHandler::OnEndDrag, event);
        Hover(nullptr);   // the finger isn't on any object now
    }

    PointerEvent event;
    double pressTime = 0;   // when the finger touched the screen
    Handle<SceneObject> clicked, dragged, hovered;
    Handle<Camera> camera;   // the camera that shows the touched object
};

struct State {
    Touches touches;
    std::map<int, Pointer> pointers;   // all touches that are down, by their ID
    std::vector<PointerEvent> scrolls;
    std::string typed;
    bool willGoBack = false, isBackPressed = false;
    Handle<SceneObject> selected;

    State() { World::Get().inputPhase.Add([this] { Step(); }); }

    // Called at the beginning of each frame. Tells the objects on the screen what the player has done since the last frame.
    void Step() {
        isBackPressed = std::exchange(willGoBack, false);   // whether PressBack() was called since the last frame
        FollowTouches();
        for (PointerEvent& event : std::exchange(scrolls, {})) {   // movements of the mouse wheel
            event.target = Pick(event.touch.position).object;
            Tell(FindHandler<IScrollHandler>(event.target.Get()), &IScrollHandler::OnScroll, event);
        }
        const std::string text = std::exchange(typed, {});
        if (!text.empty()) Tell(selected, &ITypingHandler::OnType, std::string_view(text));
        if (isBackPressed) GoBack();
    }

    // Updates all fingers that touch the screen, and the mouse. There is a Pointer for each, which calls the objects that it
    // touches.
    void FollowTouches() {
        touches.Advance();
        const auto currentTouches = touches.Get();
        std::erase_if(pointers, [&](auto& each) {   // forgets fingers that no longer touch the screen
            const auto& [id, pointer] = each;
            return std::ranges::find(currentTouches, id, &Touch::id) == currentTouches.end();
        });
        for (const Touch& touch : currentTouches) {
            tapSeries.Follow(touch);
            if (touch.phase == TouchPhase::Began) pointers[touch.id] = {};
            pointers[touch.id].Follow(touch);
        }
    }

    // Called when the player has pressed Escape, or the phone's back button.
    void GoBack() {
        if (selected) {   // the player is typing, for example into a text field
            // This press only ends the typing, as on a phone, where it closes the keyboard. So the game mustn't see it: it would
            // close a popup, for example.
            isBackPressed = false;
            Input::SetSelected(nullptr);
        } else {
            Input::backPressed();
        }
    }
};

State& GetState() {
    static auto& state = *new State;
    return state;
}

}  // namespace

Event<> Input::backPressed;

const std::vector<Touch>& Input::GetTouches() { return GetState().touches.Get(); }
bool Input::IsPinching() { return GetState().touches.IsPinching(); }
bool Input::IsBackPressed() { return GetState().isBackPressed; }
Handle<SceneObject> Input::Raycast(Vector2 screen) { return Pick(screen).object; }

// Returns the object that the first finger, or the mouse, is pressing.
Handle<SceneObject> Input::GetPressed() {
    const auto& pointers = GetState().pointers;
    return pointers.empty() ? nullptr : pointers.begin()->second.GetEvent().pressed;
}

void Input::PreventPress(int id) { GetState().pointers[id].PreventPress(); }

void Input::CoverScreen(double seconds) { tapSeries.CoverScreen(seconds); }
std::optional<double> Input::GetTapStart() { return tapStart; }
bool Input::IsTapAimed() { return !tapStart || tapSeries.IsAimed(*tapStart); }
double Input::GetTapSeriesStart() { return tapSeries.GetStart(); }
double Input::GetSecondsSinceLastTouch() { return Clock::GetWatchedTime() - tapSeries.GetLastTouch(); }

Handle<SceneObject> Input::GetSelected() { return GetState().selected; }

// Selects the object that receives what the player types, for example a text field. Null ends the typing.
void Input::SetSelected(Handle<SceneObject> object) {
    const auto last = std::exchange(GetState().selected, object);
    if (last == object) return;
    Tell(last, &ITypingHandler::OnDeselect);
    Tell(object, &ITypingHandler::OnSelect);
}

void Input::Press(Vector2 screen, int id) { GetState().touches.Report(TouchPhase::Began, screen, id); }
void Input::Move(Vector2 screen, int id) { GetState().touches.Report(TouchPhase::Moved, screen, id); }
void Input::Release(Vector2 screen, int id) { GetState().touches.Report(TouchPhase::Ended, screen, id); }
void Input::Cancel() { GetState().touches.CancelAll(); }
void Input::Scroll(Vector2 screen, Vector2 notches) {
    GetState().scrolls.push_back({.touch = {.position = screen, .startPosition = screen}, .scroll = notches});
}
void Input::PressBack() { GetState().willGoBack = true; }
void Input::Type(std::string_view text) { GetState().typed += text; }
void Input::Paste(std::string text) {
    std::ranges::replace_if(text, [](unsigned char each) { return each < ' ' || each == TypedKey::remove; }, ' ');
    Type(text);
}

void Input::Tap(Vector2 screen) {
    Press(screen);
    Release(screen);
}

Rect TapArea::GetLocalBounds() const {
    if (size == Vector2(0)) return GetTransform().GetRect();
    return {offset - size * 0.5f, size};
}

void TapArea::Describe(Fields& fields) {
    Graphic::Describe(fields);
    LIST_FIELDS(fields, size, offset);
}

}  // namespace Engine
