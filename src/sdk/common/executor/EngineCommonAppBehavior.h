#pragma once

#include "engine/scene/Component.h"
#include "sdk/common/executor/ICommonAppBehavior.h"

namespace Vantor::CommonSdk {

// Forwards the updates and messages of its scene object to the SDKs. The object is kept across scenes.
class EngineCommonAppBehavior : public Engine::Component, public ICommonAppBehavior {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;
    void OnLateUpdate() override { onLateUpdate(); }
    void OnPause(bool isPaused) override { SetPaused(isPaused); }

private:
    void ReceiveNativeMessage(const std::string& message) { onNativeMessage(message); }

    double sinceFixedUpdate = 0;
};

}  // namespace Vantor::CommonSdk
