#include "engine/animation/Curve.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Strings.h"

namespace Engine {
namespace {

// Returns how steep the straight line between two keys is.
float GetSlopeBetween(const Curve::Key& from, const Curve::Key& to) {
    constexpr float minSeconds = 1e-6f;   // two keys may have the same time
    return (to.value - from.value) / std::max(to.time - from.time, minSeconds);
}

// A curve goes smoothly through its keys. Each key has a time and a value. Returns how steep the curve is at a key, so that it
// never goes beyond the values of the keys on both sides.
float GetSlope(const std::vector<Curve::Key>& keys, std::size_t i) {
    const bool isFirstOrLast = i == 0 || i + 1 == keys.size();
    if (isFirstOrLast) return 0;   // the value is constant before the first key and after the last one
    const float before = GetSlopeBetween(keys[i - 1], keys[i]);
    const float after = GetSlopeBetween(keys[i], keys[i + 1]);
    const bool isTopOrBottom = before * after <= 0;   // the curve turns here, or is flat on one side
    if (isTopOrBottom) return 0;
    // A cubic curve stays between the values of two keys if it is at most three times as steep as the straight line between them.
    const float limit = 3 * std::min(std::abs(before), std::abs(after));
    return std::clamp((before + after) / 2, -limit, limit);
}

}  // namespace

// Returns the value of the curve at a time. It is constant before the first key and after the last one.
float Curve::Evaluate(float time) const {
    if (keys.empty()) return 0;
    const auto next = std::ranges::upper_bound(keys, time, {}, &Key::time);
    if (next == keys.begin()) return keys.front().value;
    if (next == keys.end()) return keys.back().value;

    const std::size_t i = next - keys.begin() - 1;
    const Key &from = keys[i], &to = keys[i + 1];
    const float length = to.time - from.time, t = (time - from.time) / length;
    switch (from.interpolation) {
        case Key::Interpolation::Step: return from.value;
        case Key::Interpolation::Linear: return from.value + (to.value - from.value) * t;
        case Key::Interpolation::Smooth: break;
    }
    // A cubic Hermite curve goes through both keys, and has the right slope at each of them.
    const float t2 = t * t, t3 = t2 * t;
    return (2 * t3 - 3 * t2 + 1) * from.value + (t3 - 2 * t2 + t) * length * GetSlope(keys, i) +
           (3 * t2 - 2 * t3) * to.value + (t3 - t2) * length * GetSlope(keys, i + 1);
}

// Reads a curve such as "0:0 0.4:1.2:linear 1:1". Each key has a time, a value, and optionally "linear" or "step".
bool FieldText<Curve>::Read(const FieldSource& source, Curve& value) {
    std::vector<Curve::Key> keys;
    for (std::string_view word : Split(source.text, ' ')) {
        if (word.empty()) continue;

        Curve::Key key;
        if (word.ends_with(":linear")) key.interpolation = Curve::Key::Interpolation::Linear;
        if (word.ends_with(":step")) key.interpolation = Curve::Key::Interpolation::Step;
        if (key.interpolation != Curve::Key::Interpolation::Smooth) word = word.substr(0, word.rfind(':'));
        const auto colon = word.find(':');
        if (colon == std::string_view::npos || !ReadNumbers(word.substr(0, colon), &key.time, 1) ||
            !ReadNumbers(word.substr(colon + 1), &key.value, 1)) {
            return false;
        }
        keys.push_back(key);
    }
    if (!std::ranges::is_sorted(keys, {}, &Curve::Key::time)) return false;
    value = Curve(std::move(keys));
    return true;
}

}  // namespace Engine
