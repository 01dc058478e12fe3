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

// Converts a rotation to three angles (Euler angles): how far an object is turned about the x, y and z axis, from 0 to 360 degrees.
// The rotation about z comes first, then x, then y.
Vector3 ToEuler(Quaternion rotation) {
    // This matrix is the product of the three rotations. So its elements are products of their sines and cosines.
    const glm::mat3 m = glm::mat3_cast(rotation);
    const float sinX = glm::clamp(-m[2][1], -1.0f, 1.0f);
    Vector3 radians;
    radians.x = std::asin(sinX);
    if (std::abs(sinX) < 0.99999f) {
        radians.y = std::atan2(m[2][0], m[2][2]);
        radians.z = std::atan2(m[0][1], m[1][1]);
    } else {   // x is about 90 or -90 degrees. Then y and z turn the object about the same axis, so y is enough (gimbal lock).
        radians.y = std::atan2(-m[0][2], m[0][0]);
        radians.z = 0;
    }
    Vector3 degrees = glm::degrees(radians);
    for (int i = 0; i < 3; ++i) {
        if (degrees[i] < 0) degrees[i] += 360;
        if (degrees[i] >= 360) degrees[i] = 0;   // possible after rounding
    }
    return degrees;
}

// A transformation leads from an object's own units to the screen, for example. Returns the way back, which tells where in the
// object a point of the screen is. If there is no way back, the result is 0 for all points.
Affine Affine::Inverse() const {
    const Affine nowhere = {glm::mat3(0), {0, 0, 0}};
    glm::mat3 axes = linear;   // where the three axes of the object lead
    const auto isZero = [](Vector3 axis) { return glm::dot(axis, axis) < 1e-20f; };
    for (int i = 0; i < 3; ++i) {
        if (!isZero(axes[i])) continue;
        // Objects are flat, so the scale of their z axis is often 0. Replace such an axis by one that is perpendicular to the other
        // two. Then there is a way back for all points in the plane of the object.
        const Vector3 normal = glm::cross(axes[(i + 1) % 3], axes[(i + 2) % 3]);
        if (isZero(normal)) return nowhere;   // the other two axes form no plane
        axes[i] = glm::normalize(normal);
    }
    const bool isSingular = std::abs(glm::determinant(axes)) < 1e-30f;   // for example if two axes lead in the same direction
    if (isSingular) return nowhere;
    const glm::mat3 inverse = glm::inverse(axes);
    return {inverse, -(inverse * shift)};
}

}  // namespace Engine
