#pragma once

#include <functional>

namespace Engine {

class SceneObject;

// If there is one, touches mean nothing to objects that don't pass it.
class TouchFilter {
public:
    static inline std::function<bool(const SceneObject&)> mayAnswer;
};

}  // namespace Engine
