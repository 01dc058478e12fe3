#include "sdk/common/executor/EngineCommonAppBehavior.h"

#include "engine/scene/Fields.h"

namespace Vantor::CommonSdk {

void EngineCommonAppBehavior::Describe(Engine::Fields& fields) {
    fields.Method("ReceiveNativeMessage", &EngineCommonAppBehavior::ReceiveNativeMessage);
}

void EngineCommonAppBehavior::OnCreate() { GetObject().KeepAcrossScenes(); }

}  // namespace Vantor::CommonSdk
