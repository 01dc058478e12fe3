#include "sdk/analytics/AnalyticsService.h"

#include "engine/core/Clock.h"
#include "sdk/analytics/EventValidator.h"
#include "sdk/analytics/events/Progress.h"
#include "sdk/analytics/events/Rounds.h"
#include "sdk/analytics/events/Transactions.h"
#include "sdk/common/injection/ServiceInjector.h"
#include "sdk/orbix/OrbixService.h"

namespace Vantor::AnalyticsSdk {
namespace {

using namespace CommonSdk;
using namespace vn::analytics::event;

constexpr const char* eventLogCategory = "Vantor.AnalyticsSdk.AvroAnalytics";
const Logger& log = LoggerManager::GetLogger(eventLogCategory);

constexpr const char *sdkVersion = "5.15.0", *platformName = "engine";
const VantorBuildInfo info("Vantor.AnalyticsSdk", sdkVersion, 1748286877066);

class AnalyticsInjector : public ConfigurableServiceInjector<AnalyticsService, AnalyticsSettings> {
public:
    AnalyticsInjector(std::shared_ptr<AnalyticsSettings> settings, AnalyticsCallbacks callbacks)
        : ConfigurableServiceInjector(std::move(settings), [this] { return MakeService(); }),
          callbacks(std::move(callbacks)) {}

protected:
    void PostInit() override {
        if (services->settings->runtimeEnvironment == RuntimeEnvironment::Development) {
            if (serviceSettings->prefs.eventLogging) LoggerManager::AddCategory(eventLogCategory, LogLevel::Debug);
            if (serviceSettings->prefs.validationLogging) {
                LoggerManager::AddCategory(EventValidator::logCategory, LogLevel::Warn);
            }
        }
        service->Start();
    }

private:
    std::shared_ptr<AnalyticsService> MakeService() const {
        const auto folder = services->settings->applicationDataPath / "Vantor.AnalyticsSdk";
        const auto identifiers = std::make_shared<AnalyticsIdentifiers>(AnalyticsIdentifiers::Parts{
            .settings = serviceSettings,
            .getOwn = callbacks.identifiers,
            .platform = *services->platformIdentifiersFactory,
            .storage = services->storageDictionaryFactory->Create("Vantor.AnalyticsSdk.AnalyticsIdentifiers"),
            .executor = *services->executor,
        });
        identifiers->Start();
        identifiers->SetIdentifier(IdType::Orbix, OrbixSdk::OrbixService::GetService().GetOrbix());
        const std::string& facebookId = services->settings->facebookId;
        if (!facebookId.empty()) identifiers->SetIdentifier(IdType::FacebookId, facebookId);
        const auto sender = std::make_shared<AnalyticsSender>(AnalyticsSender::Parts{
            .endpoint = serviceSettings->GetServiceEndpoint(),
            .mode = serviceSettings->collectorMode,
            .httpService = *services->httpService,
            .executor = *services->executor,
            .folder = folder,
            .versionInfo = {sdkVersion, platformName},
            .prefs = serviceSettings->prefs,
        });
        return std::make_shared<AnalyticsService>(AnalyticsService::Parts{
            .settings = serviceSettings,
            .callbacks = callbacks,
            .sender = sender,
            .identifiers = identifiers,
            .executor = *services->executor,
            .timeFunctions = *services->timeFunctions,
            .appBehavior = *services->commonAppBehavior,
            .libraries = services->libraryBuildInfo->Get(),
            .folder = folder,
        });
    }

    const AnalyticsCallbacks callbacks;
};

AvroMap<std::string> ToMap(const AnalyticsCallbacks::Texts& texts) { return {texts.begin(), texts.end()}; }

}  // namespace

void AnalyticsService::Init(std::shared_ptr<AnalyticsSettings> settings, AnalyticsCallbacks callbacks) {
    ScopedService::Init<AnalyticsService>([&] { return std::make_shared<AnalyticsInjector>(settings, callbacks); });
}
AnalyticsService& AnalyticsService::GetService() { return ScopedService::Get<AnalyticsService>(); }

AnalyticsService::AnalyticsService(const Parts& parts) : parts(parts) {}

AnalyticsService::~AnalyticsService() {
    parts.appBehavior->onPause.Remove(pausing);
    parts.appBehavior->onResume.Remove(resuming);
}

void AnalyticsService::Start() {
    parts.sender->onMessageBoxQueued.Add([ids = parts.identifiers] { ids->RefreshIdentifiers(); });
    parts.sender->onSenderError.Add([this](const std::exception_ptr& error, const std::string& message) {
        if (isSendingClientErrors) return;
        const std::string stack = error ? Engine::DescribeError(error) : "";
        clientErrors.push_back({parts.timeFunctions->GetCurrentTimeMillis(), message, stack});
    });
    parts.sender->Start();
    pausing = parts.appBehavior->onPause.Add([this] { AppBackground(); });
    resuming = parts.appBehavior->onResume.Add([this] { AppForeground(); });

    CheckSession();
    if (parts.settings->legacyAppInit) {
        Initialize();
    } else {
        AppInit event{.timeline = AppInitTimeline::LoadStart};
        event.header.customData = ToMap(parts.callbacks.sessionStartCustomData());
        Send(event);
    }
    if (parts.appBehavior->IsPaused()) AppBackground();
}

// --- Sending

void AnalyticsService::FillHeader(EventHeader& header) {
    const auto& common = *parts.settings->commonSettings;
    Assign(header.game, parts.settings->GetGame());
    header.deviceId = parts.identifiers->GetDeviceId();
    header.userId = parts.identifiers->GetUserId();
    header.appVersion = common.applicationVersion;
    header.optimizationEvaluationUUID = parts.identifiers->GetOptimizationEvaluationUuid();
    header.configFingerprint = parts.identifiers->GetConfigFingerprint();
    header.clientEpochMs = parts.timeFunctions->GetCurrentTimeMillis();
    header.sessionUUID = sessionUuid;
    header.appBuild = parts.settings->appBuild;
}

void AnalyticsService::LogEvent(const std::string& name, const LogText& json) {
    log.Debug([&] { return name + '\n' + json.Get(); }, "SendEvent");
}

void AnalyticsService::SendBytes(SentEvent event, const std::function<std::string()>& serialize) {
    try {
        event.bytes = serialize();
        parts.sender->SendEvent(event);
        Follow(event);
        onEventSent(event);
        SendClientErrors();
    } catch (...) {
        log.Error(std::current_exception(), "An error occurred serializing a " + event.recordName + " event", "SendEvent");
    }
}

void AnalyticsService::Follow(const SentEvent& event) {
    const int started = parts.settings->legacyAppInit ? AppForegroundedAndInit::schemaId : AppInit::schemaId;
    switch (event.schemaId) {
        case ItemAction::schemaId:
            lastItemAction = event.uuid;
            if (!lastItemActionBeforeRoundStart) lastItemActionBeforeRoundStart = lastItemAction;
            break;
        case RoundStart::schemaId: lastItemActionBeforeRoundStart = lastItemAction; break;
        case Transaction::schemaId:
        case AppBackgrounded::schemaId: parts.sender->PrepareMessageBox(); break;   // saves the event on disk at once
        default:
            if (event.schemaId == started) parts.sender->PrepareMessageBox();
    }
}

void AnalyticsService::SendClientErrors() {
    if (isSendingClientErrors || clientErrors.empty()) return;
    isSendingClientErrors = true;   // errors while reporting errors aren't reported, to avoid an endless loop
    for (const ClientError& error : std::exchange(clientErrors, {})) {
        AnalyticsClientError event{.errorDescription = error.message};
        if (!error.stack.empty()) event.stackTrace = error.stack;
        SendEvent(event, [&](AnalyticsClientError& record) { record.header.clientEpochMs = error.time; });
    }
    isSendingClientErrors = false;
}

// --- Sessions

void AnalyticsService::AppInitialized() {
    parts.identifiers->AppInitialized();
    if (!parts.settings->legacyAppInit) Initialize();
}

void AnalyticsService::Initialize() {
    if (std::exchange(isAppInitialized, true)) return;
    parts.identifiers->RefreshIdentifiers();
    AppForeground();
    ItemAction balances{.action = Action::NoChange};
    SendEvent(balances, [this](ItemAction& record) {   // unlike Send(), sets only these two fields
        Assign(record.balances, parts.callbacks.gameBalances());
        record.playerState = parts.callbacks.playerState();
    });
    if (parts.settings->legacyAppInit) return;
    AppInit event{.timeline = AppInitTimeline::LoadEnd};
    event.header.customData = ToMap(parts.callbacks.sessionStartCustomData());
    Send(event);
}

void AnalyticsService::CheckSession() {
    const std::int64_t now = parts.timeFunctions->GetCurrentTimeMillis();
    const bool isOver = backgroundedAt && now - *backgroundedAt > parts.settings->prefs.sessionTimeout.count();
    if (std::exchange(mustBeginSession, false) || isOver) {
        const UUID ended = std::exchange(sessionUuid, UUID::Create());
        log.Debug([&] { return "Ending session " + ended.ToString(); });
        log.Debug([&] { return "Starting session " + sessionUuid.ToString(); });
        GetStatus().BeginSession();
    }
    backgroundedAt.reset();
    sessionStart = Engine::Clock::GetRealtime();
}

template <class Record>
void AnalyticsService::DescribeDevice(Record& event) const {
    const auto& common = *parts.settings->commonSettings;
    event.currentTZOffsetMinutes =
        static_cast<std::int32_t>(std::chrono::duration_cast<std::chrono::minutes>(common.GetTimezoneOffset()).count());
    event.deviceFamily = common.deviceFamily;
    event.deviceModel = common.deviceModel;
    event.os = common.osVersion;
    if (!common.GetApplicationLocale().empty()) event.locale = common.GetApplicationLocale();
    AnalyticsCallbacks::Texts versions = parts.settings->libraryVersions;
    for (auto& [name, library] : parts.libraries) {
        std::string key = name;
        std::ranges::replace(key, '.', '_');
        versions[key] = library.version;
    }
    event.libraryVersions = ToMap(versions);
}

void AnalyticsService::AppForeground() {
    if (!isAppInitialized || !std::exchange(isBackgrounded, false)) return;
    CheckSession();
    AppForegroundedAndInit event;
    event.header.customData = ToMap(parts.callbacks.sessionStartCustomData());
    event.connection = parts.callbacks.connectionType();
    DescribeDevice(event);
    SendEvent(event, [this](AppForegroundedAndInit& record) {
        Fill(record);
        if (isPushRestricted) record.pushNotificationToken.reset();
    });
}

void AnalyticsService::AppBackground() {
    if (isAppInitialized && isBackgrounded) return;
    isBackgrounded = true;
    backgroundedAt = parts.timeFunctions->GetCurrentTimeMillis();
    AppBackgrounded event;
    event.sessionDurationMS = static_cast<std::int32_t>(
        std::min<double>((Engine::Clock::GetRealtime() - sessionStart) * 1000, std::numeric_limits<std::int32_t>::max()));
    DescribeDevice(event);
    if (isAppInitialized) {
        event.header.customData = ToMap(parts.callbacks.sessionEndCustomData());
        event.connection = parts.callbacks.connectionType();
        Send(event);
        return;
    }
    log.Warn("App was backgrounded before AppInitialized() was called! This can happen under normal circumstances but also "
             "could be an indication that the game is not calling AppInialized().");
    event.balances.balanceUUID = UUID::Create();   // the game can't provide the real balances yet
    event.connection = ConnectionType::Offline;
    SendEvent(event, [this](AppBackgrounded& record) { Assign(record.identifiers, GetIdentifiers().GetIdentifiers()); });
}

// --- Privacy

void AnalyticsService::SetAgeState(OptionalAge ageClass, OptionalAge previousAgeClass) {
    if (ageClass) {
        AgeGateResult event{.reportedAgeClass = ageClass, .previousAgeClass = previousAgeClass};
        event.header.customData = ToMap(parts.callbacks.sessionStartCustomData());
        Send(event);
    }
    parts.sender->maskIpAddress = ageClass == AgeClass::Child;
}

void AnalyticsService::SetRestrictedDeviceId(const std::optional<std::string>& id, OptionalAge ageClass,
                                             OptionalAge previousAgeClass) {
    if (!isBackgrounded) {
        if (ageClass) SetAgeState(ageClass, previousAgeClass);
        if (id) {
            AppBackground();
            mustBeginSession = true;
        }
    }
    parts.identifiers->SetRestrictedDeviceId(id);
    parts.sender->maskIpAddress = id.has_value();
}

GeoDistanceEmbeddedPoint AnalyticsService::EmbedGeoDistancePoint(const Coordinate& coordinate) {
    if (!geoDistanceEmbedder) geoDistanceEmbedder.emplace(AnalyticsGeoDistanceEmbedder::LoadSeed(parts.folder), 10, 2);
    return {geoDistanceEmbedder->GetEmbedderDigest(), geoDistanceEmbedder->Embed(coordinate)};
}

}  // namespace Vantor::AnalyticsSdk
