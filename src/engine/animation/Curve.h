#pragma once

#include <vector>

#include "engine/core/Math.h"
#include "engine/scene/Fields.h"

namespace Engine {

// A value over time, smooth between its keys. Authored as "0:0 0.4:1.2 1:1"; before and after its keys it stands still.
// A key's word after its value ("0.4:1.2:linear", "step") changes how it goes on from there.
class Curve {
public:
    struct Key {
        float time, value;
        enum class Way { Smooth, Linear, Step } way = Way::Smooth;
    };

    Curve() = default;
    explicit Curve(std::vector<Key> keys) : keys(std::move(keys)) {}

    float Evaluate(float time) const;   // 0 without keys
    float GetDuration() const { return keys.empty() ? 0 : keys.back().time; }
    bool IsEmpty() const { return keys.empty(); }

private:
    std::vector<Key> keys;
};

template <>
struct FieldText<Curve> {
    static bool Read(const FieldSource& source, Curve& value);
};

}  // namespace Engine
