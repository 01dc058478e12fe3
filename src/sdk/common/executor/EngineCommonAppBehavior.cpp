#include "sdk/common/executor/EngineCommonAppBehavior.h"

#include "engine/core/Clock.h"
#include "engine/scene/Fields.h"

namespace Vantor::CommonSdk {

void EngineCommonAppBehavior::Describe(Engine::Fields& fields) {
    fields.AddMethod("ReceiveNativeMessage", &EngineCommonAppBehavior::ReceiveNativeMessage);
}

void EngineCommonAppBehavior::OnCreate() { GetObject().KeepAcrossScenes(); }

void EngineCommonAppBehavior::OnUpdate() {
    constexpr double step = 0.02;
    for (sinceFixedUpdate += Engine::Clock::GetDelta(); sinceFixedUpdate >= step; sinceFixedUpdate -= step) onFixedUpdate();
    onUpdate();
}

}  // namespace Vantor::CommonSdk
