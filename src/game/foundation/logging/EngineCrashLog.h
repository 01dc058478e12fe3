#pragma once

#include "engine/scene/Component.h"

namespace Corvex {

class CredentialsObject;

// Starts the crash reports.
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
