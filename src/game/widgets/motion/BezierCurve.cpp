#include "game/widgets/motion/BezierCurve.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/widgets/extensions/Extensions.h"

namespace Corvex {

using Engine::Vector3;

REGISTER_COMPONENT(BezierCurve)

void BezierCurve::Point::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, position, before, after);
}

void BezierCurve::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, points); }

Vector3 BezierCurve::GetPoint(const Point& from, const Point& to, float share) {
    return Extensions::Bezier4(from.position, from.position + from.after, to.position + to.before, to.position, share);
}

// Measures the section of the curve between two points. Treats it as ten straight lines, which is exact enough.
float BezierCurve::GetLength(const Point& from, const Point& to) {
    constexpr int lineCount = 10;
    float length = 0;
    for (int i = 0; i < lineCount; ++i) {
        length += glm::distance(GetPoint(from, to, float(i) / lineCount), GetPoint(from, to, float(i + 1) / lineCount));
    }
    return length;
}

std::vector<float> BezierCurve::GetLengths() const {
    std::vector<float> lengths;
    for (std::size_t i = 1; i < points.size(); ++i) lengths.push_back(GetLength(points[i - 1], points[i]));
    return lengths;
}

float BezierCurve::GetShareOf(int point) const {
    const auto lengths = GetLengths();
    return std::accumulate(lengths.begin(), lengths.begin() + point, 0.0f) / std::accumulate(lengths.begin(), lengths.end(), 0.0f);
}

// Returns the world position after a share of the curve's length, from 0 to 1. If `share` grows evenly, the average speed is the
// same between all points of the curve, although their distances differ.
Vector3 BezierCurve::GetPointAt(float share) const {
    if (points.empty()) return GetTransform().GetPosition();
    const auto lengths = GetLengths();
    const float totalLength = std::accumulate(lengths.begin(), lengths.end(), 0.0f);
    float remaining = std::clamp(share, 0.0f, 1.0f) * totalLength;
    for (std::size_t i = 0; i < lengths.size(); ++i) {
        const bool endsInSection = remaining < lengths[i];
        if (endsInSection) return GetTransform().TransformPoint(GetPoint(points[i], points[i + 1], remaining / lengths[i]));
        remaining -= lengths[i];
    }
    return GetTransform().TransformPoint(points.back().position);
}

}  // namespace Corvex
