#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Event.h"
#include "engine/core/Math.h"
#include "engine/graphics/Graphic.h"
#include "engine/scene/SceneObject.h"

namespace Engine {

enum class TouchPhase { Began, Moved, Stationary, Ended, Canceled };

struct Touch {
    int id = 0;                       // the mouse is 0
    TouchPhase phase = TouchPhase::Began;
    Vector2 position = {0, 0};        // pixels from the lower left
    Vector2 startPosition = {0, 0};
    Vector2 delta = {0, 0};           // since the last frame
};

struct PointerEvent {
    Touch touch;
    Handle<SceneObject> target;       // the topmost object at its place
    Handle<SceneObject> pressed;      // what answered when it went down
    Vector3 worldPosition = {0, 0, 0};
    bool isDragging = false;          // it has left the place where it began
    Vector2 scroll = {0, 0};          // of a mouse wheel, in notches
};

// Components implement what they care for. A touch goes to the topmost raycast target below it: an enabled graphic that
// is one, or a TapArea; handlers on that object or on the nearest parent that has one are called.
struct IPointerDownHandler { virtual void OnPointerDown(const PointerEvent& event) = 0; };
struct IPointerUpHandler { virtual void OnPointerUp(const PointerEvent& event) = 0; };
struct IPointerClickHandler { virtual void OnPointerClick(const PointerEvent& event) = 0; };   // both on one object
struct IPointerEnterHandler { virtual void OnPointerEnter(const PointerEvent& event) = 0; };
struct IPointerExitHandler { virtual void OnPointerExit(const PointerEvent& event) = 0; };
struct IPotentialDragHandler { virtual void OnPotentialDrag(const PointerEvent& event) = 0; };   // before any drag
struct IBeginDragHandler { virtual void OnBeginDrag(const PointerEvent& event) = 0; };   // worldPosition: where it became one
struct IDragHandler { virtual void OnDrag(const PointerEvent& event) = 0; };
struct IEndDragHandler { virtual void OnEndDrag(const PointerEvent& event) = 0; };
struct IScrollHandler { virtual void OnScroll(const PointerEvent& event) = 0; };

// Keys that edit what is typed come among it, as the characters by which terminals know them.
struct TypedKey {
    static constexpr char home = 1, left = 2, end = 5, right = 6, backspace = '\b', enter = '\n', remove = 127;
};

// Takes what the player types while its object is selected.
struct ITypingHandler {
    virtual void OnSelect() = 0;
    virtual void OnType(std::string_view typed) = 0;
    virtual void OnDeselect() = 0;
};

class Input {
public:
    static const std::vector<Touch>& GetTouches();
    static bool IsBackPressed();                        // Escape, or the phone's back button, in this frame
    static Event<> backPressed;

    static Handle<SceneObject> Raycast(Vector2 screen); // what a touch there would meet
    static Handle<SceneObject> GetPressed();            // what touch 0 went down on
    static Handle<SceneObject> GetSelected();           // what takes typed text
    static void SetSelected(Handle<SceneObject> object);
    static inline bool isMultiTouch = true;             // or only touch 0 counts

    // What the window reports; tests and tools call the same. They take effect in the next frame.
    static void Press(Vector2 screen, int id = 0);
    static void Move(Vector2 screen, int id = 0);
    static void Release(Vector2 screen, int id = 0);
    static void Cancel();                               // all touches, as when the window loses them
    static void Scroll(Vector2 screen, Vector2 notches);
    static void PressBack();
    static void Type(std::string_view text);            // and each TypedKey
    static void Paste(std::string text);                // as one line, whose characters are no keys
    static void Tap(Vector2 screen);                    // down in the next frame, up in the one after
};

// Takes touches in a rectangle around its object and draws nothing. It lies where the object's first graphic is drawn.
class TapArea : public Graphic {
public:
    Vector2 size = {0, 0};            // the object's rectangle if 0, in its own units
    Vector2 offset = {0, 0};

    TapArea() { isRaycastTarget = true; }

    Rect GetLocalBounds() const override;
    void Draw(Batch&) override {}
    void Describe(Fields& fields) override;
};

}  // namespace Engine
