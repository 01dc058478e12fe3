#include "engine/core/Math.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Engine {

bool IsNearly(float a, float b) {
    const float margin = 1e-6f * std::max(std::abs(a), std::abs(b));
    return std::abs(a - b) < std::max(margin, 8 * std::numeric_limits<float>::denorm_min());
}

// Converts angles around the three axes. The order of the rotations is z, x, y.
Quaternion FromEuler(Vector3 degrees) {
    const Vector3 half = glm::radians(degrees) * 0.5f;
    const Quaternion x(std::cos(half.x), std::sin(half.x), 0, 0);
    const Quaternion y(std::cos(half.y), 0, std::sin(half.y), 0);
    const Quaternion z(std::cos(half.z), 0, 0, std::sin(half.z));
    return y * x * z;
}

// Converts a rotation to angles around the three axes, from 0 to 360 degrees. This is the inverse of FromEuler().
Vector3 ToEuler(Quaternion q) {
    const glm::mat3 m = glm::mat3_cast(q);   // the product of the rotations y * x * z
    const float sinX = glm::clamp(-m[2][1], -1.0f, 1.0f);
    Vector3 radians;
    radians.x = std::asin(sinX);
    if (std::abs(sinX) < 0.99999f) {
        radians.y = std::atan2(m[2][0], m[2][2]);
        radians.z = std::atan2(m[0][1], m[1][1]);
    } else {   // gimbal lock: y and z turn about the same axis, so only y is used
        radians.y = std::atan2(-m[0][2], m[0][0]);
        radians.z = 0;
    }
    Vector3 degrees = glm::degrees(radians);
    for (int i = 0; i < 3; ++i) {
        if (degrees[i] < 0) degrees[i] += 360;
        if (degrees[i] >= 360) degrees[i] = 0;
    }
    return degrees;
}

// Returns the inverse transformation. Objects are flat, so the scale of an axis is often 0. Such an axis is replaced by one that is
// perpendicular to the other two, so that points in their plane are still mapped back correctly. If there is no such plane, the
// result is 0 everywhere.
Affine Affine::Inverse() const {
    glm::mat3 m = linear;
    const auto isFlat = [](Vector3 axis) { return glm::dot(axis, axis) < 1e-20f; };
    for (int i = 0; i < 3; ++i) {
        if (!isFlat(m[i])) continue;
        const Vector3 normal = glm::cross(m[(i + 1) % 3], m[(i + 2) % 3]);
        if (isFlat(normal)) return {glm::mat3(0), {0, 0, 0}};
        m[i] = glm::normalize(normal);
    }
    if (std::abs(glm::determinant(m)) < 1e-30f) return {glm::mat3(0), {0, 0, 0}};
    const glm::mat3 inverse = glm::inverse(m);
    return {inverse, -(inverse * shift)};
}

}  // namespace Engine
