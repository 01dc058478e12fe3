#pragma once

#include "engine/scene/Component.h"

namespace Corvex::Zuzivaz {

// Lays itself out for the shape of the screen.
class IResizable {
public:
    virtual ~IResizable() = default;
    virtual void ResizeUI() = 0;
};

// Started by a component's OnStart: a frame later the screen has been measured.
template <std::derived_from<IResizable> T>
Engine::Routine ResizeInNextFrame(T& component) {
    co_await Engine::NextFrame{};
    component.ResizeUI();
}

}  // namespace Corvex::Zuzivaz
