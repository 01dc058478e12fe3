#pragma once

#include <vector>

#include "engine/core/Math.h"
#include "engine/scene/Fields.h"

namespace Engine {

// A value over time. A curve is written as a list of keys, each with a time and a value: "0:0 0.4:1.2 1:1". Between the
// keys, the curve is smooth. It is linear after a key such as "0.4:1.2:linear", and constant after "0.4:1.2:step".
// Before the first and after the last key, the value is constant.
class Curve {
public:
    struct Key {
        float time, value;
        enum class Interpolation { Smooth, Linear, Step } interpolation = Interpolation::Smooth;
    };

    Curve() = default;
    explicit Curve(std::vector<Key> keys) : keys(std::move(keys)) {}

    float Evaluate(float time) const;   // 0 if there are no keys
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
