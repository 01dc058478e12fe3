#pragma once

#include "engine/scene/Component.h"

namespace Corvex::Zuzivaz {

// A component that adapts its layout to the screen.
class IResizable {
public:
    virtual ~IResizable() = default;
    virtual void ResizeUI() = 0;
};

// Start this routine in OnStart(). It waits for one frame, until CanvasScalerInitializer has measured the screen.
template <std::derived_from<IResizable> T>
Engine::Routine ResizeInNextFrame(T& component) {
    co_await Engine::NextFrame{};
    component.ResizeUI();
}

}  // namespace Corvex::Zuzivaz
