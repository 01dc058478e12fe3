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
#include "sdk/common/platform/Storage.h"
#include "sdk/common/utils/Lazy.h"

namespace Vantor::CommonSdk {

// The services that all SDKs of a scope share. Each is made at first use, from the settings and those that it needs:
//
//     services->executor->Execute(…)
struct CommonServices {
    explicit CommonServices(std::shared_ptr<const CommonSettings> settings);

    template <class T>
    using Shared = Lazy<std::shared_ptr<T>>;

    const std::shared_ptr<const CommonSettings> settings;

    const Lazy<Engine::Handle<Engine::SceneObject>> sceneObject;   // hears of frames, pauses and the native side
    const Shared<ICommonAppBehavior> commonAppBehavior;
    const Shared<const ITimeFunctions> timeFunctions;
    const Shared<EngineThread> engineThread;
    const Shared<IExecutor> executor;
    const Shared<const SystemTimerTaskFactory> timerTaskFactory;
    const Shared<INativeExecutor> nativeExecutor;

    const Shared<INetworkState> networkState;
    const Shared<HttpGlobals> httpGlobals;
    const Shared<IHttpService> rawHttpService;
    const Shared<IHttpService> httpService;   // with a cache

    const Shared<FileSystemStorageDictionaryFactory> storageDictionaryFactory;
    const Shared<StorageQueueCache> storageQueueCache;
    const Shared<Storage> storage;

    const Shared<PlatformIdentifiersFactory> platformIdentifiersFactory;
    const Shared<CountryCodeProvider> countryCodeProvider;
    const Shared<LibraryBuildInfo> libraryBuildInfo;
    const Shared<CommonContext> commonContext;
};

// The root of all injectors of a scope. It starts the SDKs' logging.
class CommonInjector : public IInjector {
public:
    // That of the scope, which is the current one if none is named. Only where there is none yet do the settings count;
    // without any, all have their defaults.
    static std::shared_ptr<CommonInjector> Create(std::shared_ptr<const CommonSettings> settings = {},
                                                  std::shared_ptr<Scope> scope = {});

    const std::shared_ptr<const CommonServices>& GetServices() const { return services; }

protected:
    void PostInit() override;

private:
    explicit CommonInjector(std::shared_ptr<const CommonSettings> settings)
        : services(std::make_shared<CommonServices>(std::move(settings))) {}

    const std::shared_ptr<const CommonServices> services;
};

// Where the game begins.
class EngineCommonService {
public:
    static void Init(std::shared_ptr<const CommonSettings> settings);   // does nothing while the scope of the last one lives
    static void Dispose();
    static std::shared_ptr<const CommonServices> GetServices();         // throws before Init
};

}  // namespace Vantor::CommonSdk
