#pragma once

#include <vector>

#include "engine/scene/Component.h"

namespace Corvex {

// A curve through several points, relative to its object. Each point has two handles that bend the
// curve before and after the point.
class BezierCurve : public Engine::Component {
public:
    struct Point {
        Engine::Vector3 position = {0, 0, 0};
        Engine::Vector3 before = {0, 0, 0}, after = {0, 0, 0};   // relative to `position`

        void Describe(Engine::Fields& fields);
    };

    std::vector<Point> points;

    Engine::Vector3 GetPointAt(float share) const;   // returns a world position; `share` is from 0 to 1
    float GetShareOf(int point) const;               // returns the `share` at which the curve reaches a point

    void Describe(Engine::Fields& fields) override;

private:
    static Engine::Vector3 GetPoint(const Point& from, const Point& to, float share);
    static float GetLength(const Point& from, const Point& to);
    std::vector<float> GetLengths() const;           // lengths of the sections between points
};

}  // namespace Corvex
