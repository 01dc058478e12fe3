#include "game/foundation/logging/EngineCrashLog.h"

#include "engine/core/Barrier.h"
#include "engine/core/Enum.h"
#include "engine/platform/Platform.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/credentials/CredentialsObject.h"
#include "game/foundation/logging/Assert.h"
#include "game/foundation/logging/LoggerCrashlytics.h"

namespace Corvex {

REGISTER_COMPONENT(EngineCrashLog)

void EngineCrashLog::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, credentialsObject); }

// Starts the crash reports once, and tells the service which game and version they come from.
void EngineCrashLog::OnStart() {
    Assertions::Assert::IsTrue(static_cast<bool>(credentialsObject), "credentialsObject != null");
    if (Engine::Platform::IsEditor() || initCalled) return;
    initCalled = true;
    Engine::Guard([this] {
        const JsonCredentials& credentials = credentialsObject->GetData();
        const std::string version =
            fmt::format("{}:{}", Engine::Platform::GetAppVersion(), Engine::ToName(credentials.GetDeployment()));
        if (ICrashReporter::instance) ICrashReporter::instance->Init(credentials.engineProjectId, version, /*userId=*/"");
    }, "while starting the crash reports");
}

}  // namespace Corvex
