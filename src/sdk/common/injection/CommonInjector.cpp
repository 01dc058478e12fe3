#include "sdk/common/injection/CommonInjector.h"

#include "sdk/common/executor/EngineCommonAppBehavior.h"
#include "sdk/common/executor/EngineExecutor.h"
#include "sdk/common/executor/EngineNativeExecutor.h"
#include "sdk/common/http/CachedHttpService.h"
#include "sdk/common/http/EngineWebRequestHttpService.h"
#include "sdk/common/logging/ServiceLoggerWriter.h"

namespace Vantor::CommonSdk {
namespace {

const Logger& log = LoggerManager::GetLogger("Vantor.CommonSdk.Injection.CommonInjector");

std::shared_ptr<Scope>& GetServiceScope() {
    static auto& scope = *new std::shared_ptr<Scope>;
    return scope;
}

const std::shared_ptr<const CommonSettings>& GetDefaultSettings() {
    static const auto& settings = *new std::shared_ptr<const CommonSettings>(std::make_shared<CommonSettings>());
    return settings;
}

// Creates the service that all SDKs use for web requests. It caches responses on disk. The "*" before another service returns a
// pointer to it, and first creates it if necessary.
std::shared_ptr<IHttpService> MakeHttpService(const CommonServices& services) {
    using Cache = FileSystemCache<HttpCacheEntry>;
    const CommonSdkPrefs& prefs = services.settings->prefs;
    const Cache::Options options{
        .limits = {prefs.httpCacheMaxSize, prefs.httpCacheMaxStorageBytes.bytes, prefs.httpCacheMaxAge},
        .pruneFrequency = prefs.httpCachePruneFrequency,
        .useLastAccessTime = true,
    };
    const auto cache = std::make_shared<Cache>(services.settings->applicationCachePath / "http-cache",
                                               std::make_shared<HttpCachePersister>(), *services.executor, options);
    return std::make_shared<CachedHttpService>(*services.rawHttpService, *services.executor, cache, *services.timeFunctions);
}

// Creates the writer that sends the log records of all SDKs to the log service. The "*" before another service returns a pointer to
// it, and first creates it if necessary.
std::shared_ptr<ILogWriter> MakeLogServiceWriter(const CommonServices& services) {
    const CommonSdkPrefs& prefs = services.settings->prefs;
    return ServiceLoggerWriter::Create({
        .endpoint = services.settings->GetLogServiceEndpoint(),
        .httpService = *services.httpService,
        .executor = *services.executor,
        .context = *services.commonContext,
        .appBehavior = *services.commonAppBehavior,
        .retryBackoff = std::make_shared<FixedBackoff>(static_cast<int>(prefs.logServiceRetryBackoff.count())),
        .httpTimeout = static_cast<int>(prefs.logServiceHttpTimeout.count()),
        .minLatency = static_cast<int>(prefs.logServiceMinLatency.count()),
        .maxLatency = static_cast<int>(prefs.logServiceMaxLatency.count()),
        .maxQueueSize = prefs.logServiceCacheSize,
        .cacheDir = prefs.logServiceLocalPersistence ? services.settings->applicationDataPath / "Logger" : "",
        .minLogLevel = prefs.logServiceMinLogLevel,
        .engineLogging = prefs.logServiceEngineLogs,
    });
}

// Lists the log levels of all categories, for the log.
std::string DescribeLevels() {
    std::string text = "Log Levels:\nDefault: " + Engine::ToName(LoggerManager::GetDefaultLogLevel());
    for (auto& [category, level] : LoggerManager::GetCategories()) {
        text += fmt::format("\n{}: {}", category, Engine::ToName(level));
    }
    return text;
}

}  // namespace

// The SDKs share these services, for example for web requests. Nothing is created here: each member gets a function, which creates
// the service when an SDK uses it for the first time. The function can use the other services: `*storage` is a pointer to one of
// them, and `**storage` is the service itself.
CommonServices::CommonServices(std::shared_ptr<const CommonSettings> newSettings)
    : settings(std::move(newSettings)),
      sceneObject([] { return Engine::Handle(Engine::SceneObject::Create("Vantor.CommonSdk")); }),
      commonAppBehavior([this] { return Engine::Hold(&(*sceneObject)->AddComponent<EngineCommonAppBehavior>()); }),
      timeFunctions([this] {
          return std::make_shared<TimeFunctions>([settings = settings] { return settings->GetTimezoneOffset(); });
      }),
      engineThread([this] { return EngineThread::Create(*commonAppBehavior, settings->framesPerThreadCheck); }),
      executor([this] { return std::make_shared<EngineExecutor>(*engineThread); }),
      timerTaskFactory([this] { return std::make_shared<SystemTimerTaskFactory>(*executor); }),
      nativeExecutor([this] {
          const auto native = std::make_shared<EngineNativeExecutor>(*executor);
          (*sceneObject)->AddComponent(native);
          return native;
      }),
      networkState([this] {
          const CommonSdkPrefs& prefs = settings->prefs;
          return std::make_shared<NetworkState>(prefs.networkStateMaxFailures, prefs.networkStateFailureWindow,
                                                prefs.networkStateRecheckDelay);
      }),
      httpGlobals([this] {
          return std::make_shared<HttpGlobals>(HttpHeaders(), static_cast<int>(settings->prefs.httpServiceTimeout.count()));
      }),
      rawHttpService([this] {
          return std::make_shared<EngineWebRequestHttpService>(*executor, *httpGlobals, *networkState);
      }),
      httpService([this] { return MakeHttpService(*this); }),
      storageDictionaryFactory([this] {
          return std::make_shared<FileSystemStorageDictionaryFactory>(settings->applicationDataPath / "LocalDictionary");
      }),
      storageQueueCache([this] { return std::make_shared<StorageQueueCache>(**storageDictionaryFactory); }),
      storage([this] { return std::make_shared<Storage>(settings->applicationDataPath, *executor); }),
      platformIdentifiersFactory([this] {
          return std::make_shared<PlatformIdentifiersFactory>(std::make_shared<GooglePlatformIdentifiersNative>(), *executor);
      }),
      countryCodeProvider([] { return std::make_shared<CountryCodeProvider>(); }),
      libraryBuildInfo([this] {
          return std::make_shared<LibraryBuildInfo>(settings->applicationVersion, settings->applicationDataPath);
      }),
      commonContext([this] {
          return std::make_shared<CommonContext>(*settings, **platformIdentifiersFactory, *executor);
      }) {}

// A scope is a group of SDKs that share some services, for example for web requests. This returns the object that owns these
// services. The first call for a scope creates the object, and the services then use `settings`, or default settings if it is null.
std::shared_ptr<CommonInjector> CommonInjector::GetOrCreate(std::shared_ptr<const CommonSettings> settings,
                                                            std::shared_ptr<Scope> scope) {
    if (!scope) scope = Scope::GetCurrent();
    const std::function create = [&] {
        return std::shared_ptr<CommonInjector>(new CommonInjector(settings ? settings : GetDefaultSettings()));
    };
    return scope->GetInjector(create);   // only calls `create` if the scope has no such object yet
}

// Runs before the first SDK starts. Sets up the log of the SDKs, and checks the settings that they share.
void CommonInjector::PostInit() {
    const CommonSettings& settings = *services->settings;
    // `prefs` comes from a file in the game. The file says which records the SDKs log, or leaves that to the game's code.
    if (!settings.prefs.disablePrefsLogConfig) settings.prefs.SetLoggers(settings.runtimeEnvironment);
    if (settings.logServiceEnabled) LoggerManager::AddWriter(MakeLogServiceWriter(*services));   // sends records to the publisher
    services->executor.Get();   // creates the executor, which runs the SDKs' work on the main thread

    const bool areDefaultSettings = settings.mirexGameId.empty();   // the game's own settings always have this id
    if (areDefaultSettings) {
        log.Warn("You should initialize the CommonSettings by call EngineCommonService.Init() before initializing any other "
                 "SDKs. This will be required for some SDKs to function properly in the future.");
    }
    if (!settings.GetAnalyticsMarket()) log.Error("You must specify the AnalyticsMarket Id in the CommonSettings!");
    log.Info([] { return DescribeLevels(); });
    log.Info([&] { return "Using CommonSettings:\n" + settings.ToText(); });
}

// The game calls this before it uses any SDK. Creates the services that the SDKs share, for example for web requests, and passes
// the game's settings to them.
void EngineCommonService::Init(std::shared_ptr<const CommonSettings> settings) {
    std::shared_ptr<Scope>& scope = GetServiceScope();   // a scope is a group of SDKs that share their services
    const bool isInitialized = scope && !scope->IsDisposed();
    if (isInitialized) return;
    CommonInjector::GetOrCreate(std::move(settings));   // creates the services in the current scope
    scope = Scope::GetCurrent();                        // lets GetServices() find them, even if another scope is current by then
}

void EngineCommonService::Dispose() {
    if (const auto scope = GetServiceScope()) scope->Dispose();
}

std::shared_ptr<const CommonServices> EngineCommonService::GetServices() {
    const auto& scope = GetServiceScope() ? GetServiceScope() : Scope::GetCurrent();
    return scope->GetInjector<CommonInjector>()->GetServices();
}

}  // namespace Vantor::CommonSdk
