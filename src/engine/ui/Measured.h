#pragma once

namespace Engine {

// A component that knows how much room its contents ask for; layout groups give it to them.
struct IMeasured {
    virtual float GetContentSize(int axis) const = 0;   // 0: width; 1: height, at the present width
};

}  // namespace Engine
