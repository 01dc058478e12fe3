#pragma once

#include "engine/input/Input.h"
#include "engine/ui/Layout.h"
#include "engine/ui/ScrollView.h"

namespace Corvex {

// Pages a strip of equally wide items by itself, from each to the next and from the last to the first. Whoever touches it
// stops that for good. Newcomers aren't distracted by it.
class AutoScroll : public Engine::Component, public Engine::IPointerDownHandler {
public:
    void OnPointerDown(const Engine::PointerEvent& event) override;
    void Describe(Engine::Fields& fields) override;

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    Engine::Routine Turn();
    float GetNextTarget();

    Engine::Handle<Engine::ScrollView> scrollRect;
    Engine::Handle<Engine::Transform> content;
    Engine::Handle<Engine::HorizontalLayout> layoutGroup;
    float idleTimeBeforeScroll = 2.75f;
    float scrollSpeed = 1000;   // units a second
    int currentItemIndex = 0;
    bool isPointerDown = false;
};

// Lets a strip that was dragged come to rest on an item, once it has slowed down.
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
    float snapForce = 10;
    float snapSpeed = 0;        // units a frame
    bool isSnapping = false;    // it rests, until the next drag
};

namespace Zuzivaz {

// Runs its children leftwards without end, once there are enough of them.
class ItemScroller : public Engine::Component {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnEnable() override;
    void OnDisable() override { shouldScroll = false; }
    void OnUpdate() override;

private:
    Engine::Routine BeginLater();

    float speed = 0;            // units a second
    float extendedMargin = 0;   // beyond the strip's edges
    int minActiveChildrenForScroll = 0;
    float scrollDelay = 0;
    bool shouldScroll = false;
};

}  // namespace Zuzivaz
}  // namespace Corvex
