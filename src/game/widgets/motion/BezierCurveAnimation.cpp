#include "game/widgets/motion/BezierCurveAnimation.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex {

using Assertions::Assert;

REGISTER_COMPONENT(BezierCurveAnimation)

void BezierCurveAnimation::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, bezierCurve, targetObject, percentage);
}

void BezierCurveAnimation::OnCreate() {
    Assert::IsNotNull(bezierCurve, "bezierCurve");
    Assert::IsNotNull(targetObject, "targetObject");
}

void BezierCurveAnimation::SetPercentage(float percent) {
    percentage = percent;
    UpdateTargetPosition();
}

void BezierCurveAnimation::SetTargetObject(Engine::Handle<Engine::SceneObject> target) {
    targetObject = target;
    UpdateTargetPosition();
}

void BezierCurveAnimation::UpdateTargetPosition() {
    if (targetObject && bezierCurve) targetObject->GetTransform().SetPosition(GetPostition());
}

}  // namespace Corvex
