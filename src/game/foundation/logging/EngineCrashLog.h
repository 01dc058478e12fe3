#pragma once

#include "engine/scene/Component.h"

namespace Corvex {

class CredentialsObject;

// Switches the crash reports on, once.
class EngineCrashLog : public Engine::Component {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnStart() override;

private:
    Engine::Handle<CredentialsObject> credentialsObject;
    bool initCalled = false;
};

}  // namespace Corvex
