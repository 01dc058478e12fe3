#pragma once

#include "game/widgets/motion/BezierCurve.h"

namespace Corvex {

// Keeps an object on a curve. Animate the percentage to move the object.
class BezierCurveAnimation : public Engine::Component {
public:
    float GetPercentage() const { return percentage; }   // from 0 to 1
    void SetPercentage(float percent);
    const Engine::Handle<Engine::SceneObject>& GetTargetObject() const { return targetObject; }
    void SetTargetObject(Engine::Handle<Engine::SceneObject> target);

    Engine::Vector3 GetPostition() const { return bezierCurve->GetPointAt(percentage); }

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override { UpdateTargetPosition(); }

private:
    void UpdateTargetPosition();

    Engine::Handle<BezierCurve> bezierCurve;
    Engine::Handle<Engine::SceneObject> targetObject;
    float percentage = 0;
};

}  // namespace Corvex
