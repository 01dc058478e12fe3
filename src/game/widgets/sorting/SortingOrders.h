#pragma once

#include <string>

#include "engine/graphics/Canvas.h"
#include "engine/graphics/SpriteRenderer.h"

namespace Corvex {

// Sets the sorting order of its object's graphic, and the sorting layer unless `layer` is empty.
class SortingOrderUpdater : public Engine::Component {
public:
    void Describe(Engine::Fields& fields) override;
    void OnFieldsChanged() override;

private:
    int sortingOrder = 0;
    std::string layer;
};

// Lets animations change the sorting order of a sprite or canvas, relative to `baseOrderLayer`. Restores
// the original order when it is disabled.
template <class Target>
class AnimatedOrder : public Engine::Component {
public:
    int baseOrderLayer = 0;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnLateUpdate() override;
    void OnDisable() override;

private:
    Engine::Handle<Target> target;
    int originalOrder = 0;
    float orderLayer = 0;   // set by the animation
};
class OrderLayerAnimationAccessor : public AnimatedOrder<Engine::SpriteRenderer> {};
class CanvasOrderLayerAnimationAccessor : public AnimatedOrder<Engine::Canvas> {};

// Gives the list of an open dropdown its own sorting order, independent of its parents.
class DropdownCanvasHelper : public Engine::Component {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnEnable() override;

private:
    int sortingOrder = 0;
};

namespace Zuzivaz {

// Keeps the sorting order of a canvas or sorting group at a fixed offset from that of another canvas.
template <class Target>
class OrderLayerOffsetter : public Engine::Component {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnLateUpdate() override;

private:
    Engine::Handle<Engine::Canvas> referenceCanvas;
    int offset = 0;
};
class CanvasOrderLayerOffsetter : public OrderLayerOffsetter<Engine::Canvas> {};
class SortingGroupOrderLayerOffsetter : public OrderLayerOffsetter<Engine::SortingGroup> {};

// Copies layer and order of a sorting group to a canvas and a sprite, whenever the order changes.
class CopySortingLayer : public Engine::Component {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnLateUpdate() override;

private:
    Engine::Handle<Engine::Canvas> canvas;
    Engine::Handle<Engine::SpriteRenderer> spriteRenderer;
    Engine::Handle<Engine::SortingGroup> sortingGroup;
};

}  // namespace Zuzivaz
}  // namespace Corvex
