#include "game/foundation/hub/DataFramework.h"

#include <algorithm>

#include "engine/platform/Platform.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/hub/IStartable.h"
#include "game/foundation/hub/SdkStart.h"
#include "game/foundation/logging/Logger.h"
#include "game/foundation/logging/TimeLogger.h"

namespace Corvex {

using Engine::Handle;
using Engine::Platform;

REGISTER_COMPONENT(DataFramework)

Handle<DataFramework> DataFramework::instance;
bool DataFramework::isQuitting = false;

Handle<DataFramework> DataFramework::GetInstance() {
    if (isQuitting) return nullptr;
    if (!instance) Engine::SceneObject::Instantiate("DataFramework").KeepAcrossScenes();   // OnCreate() sets `instance`
    return instance;
}

void DataFramework::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, services, debugToolsObject);
}

// Starts logging and the SDKs, which all managers need. Init() starts the services later.
void DataFramework::OnCreate() {
    TimeLogger::Log("DataFramework.Awake Start");
    instance = this;
    Logger::Start();   // must be called on the main thread
    StartSdk();
    if (!Platform::IsDevelopmentBuild() && debugToolsObject) debugToolsObject->Destroy();
    TimeLogger::Log("DataFramework.Awake End");
}

// Starts the services. In development builds, also adds the menu with tools for debugging.
void DataFramework::Init() {
    const bool hasTools = debugToolsObject && !debugToolsObject->GetChildren().empty();
    if (Platform::IsDevelopmentBuild() && debugToolsObject && !hasTools) {
        Engine::SceneObject::Instantiate("DebugMenu", &debugToolsObject->GetTransform());
    }
    StartRoutine(StartServices());
}

namespace {

// Runs the start of a service. If it fails, only logs the error, so that the next service still starts.
Engine::Routine StartService(Engine::Routine start) {
    try {
        co_await std::move(start);
    } catch (...) {
        Engine::Log::WriteException(std::current_exception());
    }
}

}  // namespace

// Starts all services one after another. The template lists them by name, in this order. LateStart() runs when all of them have
// started.
Engine::Routine DataFramework::StartServices() {
    std::vector<Handle<IStartable>> startables;
    const auto all = GetComponentsInChildren<IStartable>(/*withInactive=*/true);
    for (const std::string& name : services) {
        const auto service = std::ranges::find_if(all, [&](const Handle<IStartable>& startable) {
            return dynamic_cast<const Engine::Component&>(*startable).GetTypeName() == name;
        });
        Assertions::Assert::IsTrue(service != all.end(), "the hub has no service " + name);
        if (service != all.end()) startables.push_back(*service);
    }
    // Each service starts in the same frame in which the one before it has finished. So analytics hears everything that happens in the
    // first frame with the player's state, for example that they lose a life because they have closed the game during a level.
    for (const auto& startable : startables) {
        if (startable) co_await StartService(startable->Start());
    }
    for (const auto& startable : startables) {
        if (startable) co_await StartRoutine(startable->LateStart());
    }
}

std::string DataFramework::GetGameName() { return Platform::GetPackageId(); }
std::string DataFramework::GetAppVersion() { return Platform::GetAppVersion(); }

std::optional<Vantor::CommonSdk::AnalyticsMarket> DataFramework::GetMarket() {
    return Vantor::CommonSdk::AnalyticsMarket::Google;
}

}  // namespace Corvex
