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
    // Starts the service. In development, events can be logged, and what EventValidator finds in them.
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
    // Creates the service with the settings of the game, and with the parts that all SDKs share.
    std::shared_ptr<AnalyticsService> MakeService() const {
        const auto folder = services->settings->applicationDataPath / "Vantor.AnalyticsSdk";
        const auto identifiers = std::make_shared<AnalyticsIdentifiers>(AnalyticsIdentifiers::Parts{
            .settings = serviceSettings,
            .getGameIdentifiers = callbacks.identifiers,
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

// Starts the first session, and sends the events that earlier runs of the game have left.
void AnalyticsService::Start() {
    // A message box is a packet of events. After each one, the player's ids are collected again, because they may have changed.
    parts.sender->onMessageBoxQueued.Add([ids = parts.identifiers] { ids->RefreshIdentifiers(); });
    parts.sender->onSenderError.Add([this](const std::exception_ptr& error, const std::string& message) {
        if (isSendingClientErrors) return;   // otherwise, reporting an error could cause errors forever
        const std::string stack = error ? Engine::DescribeError(error) : "";
        clientErrors.push_back({parts.timeFunctions->GetCurrentTimeMillis(), message, stack});
    });
    parts.sender->Start();
    pausing = parts.appBehavior->onPause.Add([this] { AppBackground(); });
    resuming = parts.appBehavior->onResume.Add([this] { AppForeground(); });

    CheckSession();
    if (parts.settings->legacyAppInit) {
        OnGameLoaded();   // older games don't report when they have loaded, and send no AppInit events
    } else {
        AppInit event{.timeline = AppInitTimeline::LoadStart};
        event.header.customData = ToMap(parts.callbacks.sessionStartCustomData());
        Send(event);
    }
    if (parts.appBehavior->IsPaused()) AppBackground();
}

// --- Sending

// Fills in what all events report: the game, the device, the player, the time, the session.
void AnalyticsService::FillHeader(EventHeader& header) {
    const auto& common = *parts.settings->commonSettings;
    Assign(header.game, parts.settings->GetGame());   // throws if the settings name no game, which is the only required value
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

// Serializes and sends an event. Errors are only logged, so that they never reach the game's own code.
void AnalyticsService::SendBytes(SentEvent event, const std::function<std::string()>& serialize) {
    try {
        event.bytes = serialize();
        parts.sender->SendEvent(event);
        AfterSending(event);
        onEventSent(event);
        SendClientErrors();
    } catch (...) {
        log.Error(std::current_exception(), "An error occurred serializing a " + event.recordName + " event", "SendEvent");
    }
}

// Saves important events on disk at once instead of seconds later: purchases, and starting or leaving the game. Also remembers the
// ids of events that contain the player's balances (ItemAction), because later events refer to them.
void AnalyticsService::AfterSending(const SentEvent& event) {
    const int appStartId = parts.settings->legacyAppInit ? AppForegroundedAndInit::schemaId : AppInit::schemaId;
    const bool isImportant = event.schemaId == Transaction::schemaId || event.schemaId == AppBackgrounded::schemaId ||
                             event.schemaId == appStartId;
    if (isImportant) parts.sender->PrepareMessageBox();   // saves the event
    if (event.schemaId == ItemAction::schemaId) {
        latestBalances = event.uuid;
        if (!balancesBeforeRound) balancesBeforeRound = latestBalances;   // no round has started yet, but RoundEnd needs a value
    }
    if (event.schemaId == RoundStart::schemaId) balancesBeforeRound = latestBalances;
}

// Reports errors of the sender as events of their own. They are collected until the next event is sent.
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
    if (!parts.settings->legacyAppInit) OnGameLoaded();   // otherwise, Start() has already called it
}

// Runs once, when the game has loaded. Reports that the player has entered the game, and sends the player's balances, which only
// exist from now on. Older games (`legacyAppInit`) don't report when they have loaded, so they count as loaded at the start.
void AnalyticsService::OnGameLoaded() {
    if (isAppInitialized) return;
    isAppInitialized = true;
    parts.identifiers->RefreshIdentifiers();
    AppForeground();   // the player has already been looking at the game while it was loading
    // Later events refer to the balances in this one. Nothing was bought or won, so most of its fields stay empty.
    ItemAction balances{.action = Action::NoChange};
    SendEvent(balances, [this](ItemAction& record) {
        Assign(record.balances, parts.callbacks.gameBalances());
        record.playerState = parts.callbacks.playerState();
    });
    if (parts.settings->legacyAppInit) return;
    AppInit event{.timeline = AppInitTimeline::LoadEnd};
    event.header.customData = ToMap(parts.callbacks.sessionStartCustomData());
    Send(event);
}

// Begins a new session if the player was away for too long, or if SetRestrictedDeviceId() has ended the last one. Runs when the
// game starts, and when it returns to the foreground.
void AnalyticsService::CheckSession() {
    const std::int64_t now = parts.timeFunctions->GetCurrentTimeMillis();
    const bool isOver = backgroundedAt && now - *backgroundedAt > parts.settings->prefs.sessionTimeout.count();
    if (beginsSessionOnReturn || isOver) {
        beginsSessionOnReturn = false;
        const UUID ended = std::exchange(sessionUuid, UUID::Create());
        log.Debug([&] { return "Ending session " + ended.ToString(); });
        log.Debug([&] { return "Starting session " + sessionUuid.ToString(); });
        GetStatus().BeginSession();
    }
    backgroundedAt.reset();
    foregroundSince = Engine::Clock::GetRealtime();
}

// Sets the fields about the phone, and the versions of all SDKs and other libraries.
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
        std::string nameForCollector = name;
        std::ranges::replace(nameForCollector, '.', '_');   // the collector knows "Vantor.AuthSdk" as "Vantor_AuthSdk"
        versions[nameForCollector] = library.version;
    }
    event.libraryVersions = ToMap(versions);
}

// Reports that the player has returned to the game, or that the game has loaded.
void AnalyticsService::AppForeground() {
    if (!isAppInitialized || isPlaying) return;
    isPlaying = true;
    CheckSession();
    AppForegroundedAndInit event;
    event.header.customData = ToMap(parts.callbacks.sessionStartCustomData());
    event.connection = parts.callbacks.connectionType();
    DescribeDevice(event);
    SendEvent(event, [this](AppForegroundedAndInit& record) {
        FillGameData(record);
        if (isPushRestricted) record.pushNotificationToken.reset();   // because of the player's age or privacy choices
    });
}

// Reports that the player has left the game, and for how long it was in the foreground.
void AnalyticsService::AppBackground() {
    const bool isAlreadyReported = isAppInitialized && !isPlaying;
    if (isAlreadyReported) return;
    isPlaying = false;
    backgroundedAt = parts.timeFunctions->GetCurrentTimeMillis();
    AppBackgrounded event;
    event.sessionDurationMS = static_cast<std::int32_t>(
        std::min<double>((Engine::Clock::GetRealtime() - foregroundSince) * 1000, std::numeric_limits<std::int32_t>::max()));
    DescribeDevice(event);
    if (!isAppInitialized) {
        log.Warn("App was backgrounded before AppInitialized() was called! This can happen under normal circumstances but also "
                 "could be an indication that the game is not calling AppInialized().");
        return SendWithoutGameData(event);
    }
    event.header.customData = ToMap(parts.callbacks.sessionEndCustomData());
    event.connection = parts.callbacks.connectionType();
    Send(event);
}

// Reports that the player has left while the game was still loading. Send() would ask the game for the player's balances, which it
// doesn't know yet. So this event has an empty list of balances.
void AnalyticsService::SendWithoutGameData(AppBackgrounded& event) {
    event.balances.balanceUUID = UUID::Create();
    event.connection = ConnectionType::Offline;
    SendEvent(event, [this](AppBackgrounded& record) { Assign(record.identifiers, GetIdentifiers().GetIdentifiers()); });
}

// --- Privacy

// Reports the player's age class if it is known, and lets the analytics collector mask the IP addresses of children.
void AnalyticsService::SetAgeState(OptionalAge ageClass, OptionalAge previousAgeClass) {
    if (ageClass) {
        AgeGateResult event{.reportedAgeClass = ageClass, .previousAgeClass = previousAgeClass};
        event.header.customData = ToMap(parts.callbacks.sessionStartCustomData());
        Send(event);
    }
    parts.sender->maskIpAddress = ageClass == AgeClass::Child;
}

// Call this when the player's age class changes. From now on, events about a child contain only one id, `id`, and no IP address. If
// `id` is empty, the player isn't restricted, and events contain all ids again.
void AnalyticsService::SetRestrictedDeviceId(const std::optional<std::string>& id, OptionalAge ageClass,
                                             OptionalAge previousAgeClass) {
    if (isPlaying && ageClass) SetAgeState(ageClass, previousAgeClass);
    if (isPlaying && id) {
        AppBackground();   // reports the end of the session while events still contain the other ids
        // Events are still sent, and belong to the old session. A new one begins when the player leaves the game and returns.
        beginsSessionOnReturn = true;
    }
    parts.identifiers->SetRestrictedDeviceId(id);
    parts.sender->maskIpAddress = id.has_value();   // SetAgeState() may have set another value
}

// Describes the player's position by its distances to random points, so that the position itself stays secret.
GeoDistanceEmbeddedPoint AnalyticsService::EmbedGeoDistancePoint(const Coordinate& coordinate) {
    constexpr int dimension = 10, pointsPerDimension = 2;
    if (!geoDistanceEmbedder) {
        geoDistanceEmbedder.emplace(AnalyticsGeoDistanceEmbedder::LoadSeed(parts.folder), dimension, pointsPerDimension);
    }
    return {geoDistanceEmbedder->GetEmbedderDigest(), geoDistanceEmbedder->Embed(coordinate)};
}

}  // namespace Vantor::AnalyticsSdk
