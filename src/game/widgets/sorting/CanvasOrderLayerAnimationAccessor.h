#pragma once

#include "engine/graphics/Canvas.h"

namespace Corvex {

// Lets animations change the order in which a canvas is drawn, above a base that may move.
class CanvasOrderLayerAnimationAccessor : public Engine::Component {
public:
    int baseOrderLayer = 0;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnLateUpdate() override;
    void OnDisable() override;

private:
    Engine::Handle<Engine::Canvas> canvas;
    int oldOrder = 0;
    float orderLayer = 0;   // by the animation
};

}  // namespace Corvex
