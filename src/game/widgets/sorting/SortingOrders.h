#pragma once

#include <string>

#include "engine/graphics/Canvas.h"
#include "engine/graphics/SpriteRenderer.h"

namespace Corvex {

// Gives the graphic on its object an order, and a layer if it names one.
class SortingOrderUpdater : public Engine::Component {
public:
    void Describe(Engine::Fields& fields) override;
    void OnFieldsChanged() override;

private:
    int sortingOrder = 0;
    std::string layer;
};

// Lets animations change the order in which a sprite or a canvas is drawn, above a base that may move. Disabled, it puts the
// old one back.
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
    int oldOrder = 0;
    float orderLayer = 0;   // by the animation
};
class OrderLayerAnimationAccessor : public AnimatedOrder<Engine::SpriteRenderer> {};
class CanvasOrderLayerAnimationAccessor : public AnimatedOrder<Engine::Canvas> {};

// Draws an opened list at an order of its own, whatever stands above it in the tree.
class DropdownCanvasHelper : public Engine::Component {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnEnable() override;

private:
    int sortingOrder = 0;
};

namespace Zuzivaz {

// Keeps a canvas, or a sorting group, at a fixed distance from another canvas.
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

// Draws a canvas or a sprite with a sorting group, wherever that goes.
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
