#pragma once

namespace Engine {

// Implemented by components that know how much space their contents need. Layout groups use this.
struct IMeasured {
    virtual float GetContentSize(int axis) const = 0;   // 0: width; 1: height for the current width
};

}  // namespace Engine
