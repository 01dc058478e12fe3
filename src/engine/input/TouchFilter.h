#pragma once

#include <functional>

namespace Engine {

class SceneObject;

// If `mayAnswer` is set, only objects for which it returns true can handle touches.
class TouchFilter {
public:
    static inline std::function<bool(const SceneObject&)> mayAnswer;
};

}  // namespace Engine
