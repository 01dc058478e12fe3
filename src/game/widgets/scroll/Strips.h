#pragma once

#include "engine/input/Input.h"
#include "engine/ui/Layout.h"
#include "engine/ui/ScrollView.h"

namespace Corvex {

// Scrolls a strip automatically from item to item. Items must have the same width. Stops for good when the player touches the
// strip or a button in it. Doesn't start before the player has completed the tutorial about hints, to avoid distracting new
// players. Must be a component of the ScrollView's object.
class AutoScroll : public Engine::Component, public Engine::IPotentialDragHandler {
public:
    void OnPotentialDrag(const Engine::PointerEvent& event) override;
    void Describe(Engine::Fields& fields) override;

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    Engine::Routine ScrollFromItemToItem();
    float GetNextTarget();

    Engine::Handle<Engine::ScrollView> scrollRect;
    Engine::Handle<Engine::Transform> content;
    Engine::Handle<Engine::HorizontalLayout> layoutGroup;
    float idleTimeBeforeScroll = 2.75f;
    float scrollSpeed = 1000;   // units per second
    int currentItemIndex = 0;
    bool wasTouched = false;
};

// Aligns a strip with the nearest item when it has slowed down. While the strip moves, a touch stops it and presses nothing.
// Otherwise the player could press a button that has just moved below their finger.
class HorizontalSnapScroll : public Engine::Component {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnUpdate() override;

private:
    Engine::Handle<Engine::ScrollView> scrollRect;
    Engine::Handle<Engine::Transform> content;
    Engine::Handle<Engine::Transform> scrollItem;
    Engine::Handle<Engine::HorizontalLayout> layoutGroup;
    Engine::Handle<Engine::SceneObject> touchArea;   // covers the items; active while the strip moves
    float snapForce = 10;
    float stepPerFrame = 0;   // how far the strip moves towards the nearest item in this frame
    float lastX = 0;       // position of `content` in the last frame
};

namespace Zuzivaz {

// Moves its children to the left in an endless loop, if there are at least `minActiveChildrenForScroll`.
class ItemScroller : public Engine::Component {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnEnable() override;
    void OnDisable() override { shouldScroll = false; }
    void OnUpdate() override;

private:
    Engine::Routine BeginLater();

    float speed = 0;            // units per second
    float extendedMargin = 0;   // how far outside of the strip children reappear at the other side
    int minActiveChildrenForScroll = 0;
    float scrollDelay = 0;
    bool shouldScroll = false;
};

}  // namespace Zuzivaz
}  // namespace Corvex
