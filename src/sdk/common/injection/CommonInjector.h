#pragma once

#include "engine/scene/SceneObject.h"
#include "sdk/common/collections/StorageQueue.h"
#include "sdk/common/context/CommonContext.h"
#include "sdk/common/context/LibraryBuildInfo.h"
#include "sdk/common/executor/EngineThread.h"
#include "sdk/common/executor/ICommonAppBehavior.h"
#include "sdk/common/executor/INativeExecutor.h"
#include "sdk/common/executor/SystemTimerTask.h"
#include "sdk/common/http/IHttpService.h"
#include "sdk/common/injection/Scope.h"
#include "sdk/common/platform/CountryCodeProvider.h"
#include "sdk/common/platform/NetworkState.h"
#include "sdk/common/platform/TimeFunctions.h"
#include "sdk/common/platform/Storage.h"
#include "sdk/common/utils/Lazy.h"

namespace Vantor::CommonSdk {

// The services that all SDKs of a scope share. Each service is created on first use:
//
//     services->executor->Execute(…)
struct CommonServices {
    explicit CommonServices(std::shared_ptr<const CommonSettings> settings);

    template <class T>
    using Shared = Lazy<std::shared_ptr<T>>;

    const std::shared_ptr<const CommonSettings> settings;

    const Lazy<Engine::Handle<Engine::SceneObject>> sceneObject;   // receives updates, pauses and native messages
    const Shared<ICommonAppBehavior> commonAppBehavior;
    const Shared<const ITimeFunctions> timeFunctions;
    const Shared<EngineThread> engineThread;
    const Shared<IExecutor> executor;
    const Shared<const SystemTimerTaskFactory> timerTaskFactory;
    const Shared<INativeExecutor> nativeExecutor;

    const Shared<INetworkState> networkState;
    const Shared<HttpGlobals> httpGlobals;
    const Shared<IHttpService> rawHttpService;
    const Shared<IHttpService> httpService;   // with a cache, unlike `rawHttpService`

    const Shared<FileSystemStorageDictionaryFactory> storageDictionaryFactory;
    const Shared<StorageQueueCache> storageQueueCache;
    const Shared<Storage> storage;

    const Shared<PlatformIdentifiersFactory> platformIdentifiersFactory;
    const Shared<CountryCodeProvider> countryCodeProvider;
    const Shared<LibraryBuildInfo> libraryBuildInfo;
    const Shared<CommonContext> commonContext;
};

// The root of all injectors of a scope. It also starts the logging of the SDKs.
class CommonInjector : public IInjector {
public:
    // Returns the injector of `scope`, or of the current scope if `scope` is null. If the scope has no injector yet,
    // creates one with `settings`, or with default settings if `settings` is null.
    static std::shared_ptr<CommonInjector> GetOrCreate(std::shared_ptr<const CommonSettings> settings = {},
                                                       std::shared_ptr<Scope> scope = {});

    const std::shared_ptr<const CommonServices>& GetServices() const { return services; }

protected:
    void PostInit() override;

private:
    explicit CommonInjector(std::shared_ptr<const CommonSettings> settings)
        : services(std::make_shared<CommonServices>(std::move(settings))) {}

    const std::shared_ptr<const CommonServices> services;
};

// Gives the game access to the services of the SDKs.
class EngineCommonService {
public:
    static void Init(std::shared_ptr<const CommonSettings> settings);   // does nothing if already initialized
    static void Dispose();
    static std::shared_ptr<const CommonServices> GetServices();         // throws if Init() wasn't called
};

}  // namespace Vantor::CommonSdk
