#pragma once

#include <glm/glm.hpp>
#include <glm/gtc/quaternion.hpp>

namespace Engine {

using Vector2 = glm::vec2;
using Vector3 = glm::vec3;
using Vector4 = glm::vec4;
using Quaternion = glm::quat;

struct Rect {
    Vector2 min = {0, 0};
    Vector2 size = {0, 0};

    Vector2 GetMax() const { return min + size; }
    Vector2 GetCenter() const { return min + size * 0.5f; }
    bool Contains(Vector2 point) const {
        return point.x >= min.x && point.y >= min.y && point.x < min.x + size.x && point.y < min.y + size.y;
    }
    bool operator==(const Rect&) const = default;
};

// Red, green, blue and opacity from 0 to 1. The colours are not premultiplied by the opacity.
struct Color {
    float r = 1, g = 1, b = 1, a = 1;

    static constexpr Color White() { return {1, 1, 1, 1}; }
    static constexpr Color Black() { return {0, 0, 0, 1}; }
    static constexpr Color Clear() { return {0, 0, 0, 0}; }

    Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }
    bool operator==(const Color&) const = default;
};

inline Color operator*(Color a, Color b) { return {a.r * b.r, a.g * b.g, a.b * b.b, a.a * b.a}; }
inline Color Lerp(Color a, Color b, float t) {
    return {a.r + (b.r - a.r) * t, a.g + (b.g - a.g) * t, a.b + (b.b - a.b) * t, a.a + (b.a - a.a) * t};
}

// Returns true if both numbers are equal, except for rounding errors.
bool IsNearly(float a, float b);

// Euler angles in degrees. The order of the rotations is z, x, y.
Quaternion FromEuler(Vector3 degrees);
Vector3 ToEuler(Quaternion rotation);   // each angle is from 0 to 360

// A transformation: first rotation, scale and skew, then a shift.
struct Affine {
    glm::mat3 linear = glm::mat3(1);
    Vector3 shift = {0, 0, 0};

    Vector3 operator*(Vector3 point) const { return linear * point + shift; }
    Affine operator*(const Affine& inner) const { return {linear * inner.linear, linear * inner.shift + shift}; }

    // Works even if the scale of one axis is 0, as it often is for z. Points in the plane of the other two axes are
    // still mapped back correctly.
    Affine Inverse() const;
};

}  // namespace Engine
