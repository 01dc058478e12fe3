#pragma once

#include <vector>

#include "engine/scene/Component.h"

namespace Corvex {

// A path through points, which move with its object. A point's handles bend the path before and after it.
class BezierCurve : public Engine::Component {
public:
    struct Point {
        Engine::Vector3 position = {0, 0, 0};
        Engine::Vector3 before = {0, 0, 0}, after = {0, 0, 0};   // from the position

        void Describe(Engine::Fields& fields);
    };

    std::vector<Point> points;

    Engine::Vector3 GetPointAt(float share) const;   // in the world; 0 to 1 of the way
    float GetShareOf(int point) const;

    void Describe(Engine::Fields& fields) override;

private:
    static Engine::Vector3 GetPoint(const Point& from, const Point& to, float share);
    static float GetLength(const Point& from, const Point& to);
    std::vector<float> GetLengths() const;           // between the points
};

}  // namespace Corvex
