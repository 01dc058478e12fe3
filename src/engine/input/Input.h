#pragma once

#include <optional>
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
    int id = 0;                       // 0 for the mouse or the first finger
    TouchPhase phase = TouchPhase::Began;
    Vector2 position = {0, 0};        // pixels from the lower left
    Vector2 startPosition = {0, 0};
    Vector2 delta = {0, 0};           // movement since the last frame
    Vector2 restPlace = {0, 0};       // where the finger has stayed since `restStart`, apart from trembling a little
    double restStart = 0;             // in seconds of Clock::GetWatchedTime()
};

// If a finger moves less than this share of the screen's shorter side, it is a tap and not a drag.
constexpr float tapShare = 1.0f / 60;

struct PointerEvent {
    Touch touch;
    Handle<SceneObject> target;       // the topmost object at the touch's position
    Handle<SceneObject> pressed;      // the object that was pressed when the touch began
    Vector3 worldPosition = {0, 0, 0};
    bool isDragging = false;          // the touch has moved too far for a tap
    Vector2 scroll = {0, 0};          // movement of the mouse wheel, in notches
};

// Components can implement any of these interfaces. A touch goes to the topmost raycast target: a TapArea, or a graphic
// with isRaycastTarget. If the object has no handler for the event, the nearest parent that has one receives it.
struct IPointerDownHandler { virtual void OnPointerDown(const PointerEvent& event) = 0; };
struct IPointerUpHandler { virtual void OnPointerUp(const PointerEvent& event) = 0; };
struct IPointerClickHandler { virtual void OnPointerClick(const PointerEvent& event) = 0; };   // pressed and released on the object
struct IPointerEnterHandler { virtual void OnPointerEnter(const PointerEvent& event) = 0; };
struct IPointerExitHandler { virtual void OnPointerExit(const PointerEvent& event) = 0; };
struct IPotentialDragHandler { virtual void OnPotentialDrag(const PointerEvent& event) = 0; };   // called when the touch begins
struct IBeginDragHandler { virtual void OnBeginDrag(const PointerEvent& event) = 0; };   // `worldPosition` is where the drag began
struct IDragHandler { virtual void OnDrag(const PointerEvent& event) = 0; };
struct IEndDragHandler { virtual void OnEndDrag(const PointerEvent& event) = 0; };
struct IScrollHandler { virtual void OnScroll(const PointerEvent& event) = 0; };

// Control characters in typed text that stand for editing keys, as in a terminal.
struct TypedKey {
    static constexpr char home = 1, left = 2, end = 5, right = 6, backspace = '\b', enter = '\n', remove = 127;
};

// Receives the text that the player types while the object is selected.
struct ITypingHandler {
    virtual void OnSelect() = 0;
    virtual void OnType(std::string_view typed) = 0;
    virtual void OnDeselect() = 0;
};

class Input {
public:
    static const std::vector<Touch>& GetTouches();
    static bool IsBackPressed();                        // whether Escape or the back button was pressed in this frame
    static Event<> backPressed;

    static Handle<SceneObject> Raycast(Vector2 screen); // the object that a touch would hit
    static Handle<SceneObject> GetPressed();            // the object that the first finger is pressing
    static void PreventPress(int id);                   // OnPotentialDrag() can call this; the touch then presses nothing
    static Handle<SceneObject> GetSelected();           // the object that receives typed text
    static void SetSelected(Handle<SceneObject> object);
    static inline bool isMultiTouch = true;             // if false, the game follows one finger at a time
    static inline bool isMultiTouchPaused = false;      // if true, it does so, too; for example while a popup is open
    static bool IsPinching();                           // whether the last two fingers are used together, for example to zoom

    // Something can appear at the very place where the player is about to tap. Such a tap mustn't cost them anything. So call
    // CoverScreen() when something covers, moves or replaces what they see, and ask IsTapAimed() before they pay. `seconds` is the
    // time until they can see the screen again. All times are in seconds of Clock::GetWatchedTime().
    static void CoverScreen(double seconds = 0);
    static bool IsTapAimed();                           // false if the current tap was probably meant for what was there before
    static std::optional<double> GetTapStart();         // when the current tap began; empty outside of OnPointerClick()
    static double GetTapSeriesStart();                  // when the player began to tap again and again at the same place
    static double GetSecondsSinceLastTouch();           // since the last touch began
    static constexpr double reactionTime = 0.3;         // the player needs this time to notice that something has appeared

    // Report the player's input, which takes effect in the next frame. These functions are called by the window, and by
    // tests and tools that simulate a player.
    static void Press(Vector2 screen, int id = 0);
    static void Move(Vector2 screen, int id = 0);
    static void Release(Vector2 screen, int id = 0);
    static void Cancel();                               // cancels all touches, for example if the window loses the focus
    static void Scroll(Vector2 screen, Vector2 notches);
    static void PressBack();
    static void Type(std::string_view text);            // may contain TypedKey characters
    static void Paste(std::string text);                // replaces line breaks and other control characters with spaces
    static void Tap(Vector2 screen);                    // presses in the next frame, and releases one frame later
};

// Lets an object receive touches in a rectangle that may be larger than its picture. Objects in front of the picture
// are also in front of this rectangle.
class TapArea : public Graphic {
public:
    Vector2 size = {0, 0};            // in the object's units; if 0, the object's own rectangle is used
    Vector2 offset = {0, 0};

    TapArea() { isRaycastTarget = true; }

    Rect GetLocalBounds() const override;
    void Draw(Batch&) override {}
    void Describe(Fields& fields) override;
};

}  // namespace Engine
