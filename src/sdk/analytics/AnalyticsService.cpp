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
    // Creates the service to which the game reports what the player does. `services` contains everything that all SDKs of the
    // publisher share, for example for requests to servers.
    std::shared_ptr<AnalyticsService> MakeService() const {
        const auto folder = services->settings->applicationDataPath / "Vantor.AnalyticsSdk";
        const auto identifiers = MakeIdentifiers();
        const auto sender = MakeSender(folder);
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

    // Creates the object that collects the ids of the player and the phone. They are part of each analytics event. Two of them are
    // known already: the ORBIX, by which all services of the publisher recognize the phone, and sometimes the player's Facebook id.
    std::shared_ptr<AnalyticsIdentifiers> MakeIdentifiers() const {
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
        return identifiers;
    }

    // Creates the object that sends analytics events to the server. It keeps them in `folder` until the server has received them.
    std::shared_ptr<AnalyticsSender> MakeSender(const std::filesystem::path& folder) const {
        return std::make_shared<AnalyticsSender>(AnalyticsSender::Parts{
            .endpoint = serviceSettings->GetServiceEndpoint(),
            .mode = serviceSettings->collectorMode,
            .httpService = *services->httpService,
            .executor = *services->executor,
            .folder = folder,
            .versionInfo = {sdkVersion, platformName},
            .prefs = serviceSettings->prefs,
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

// Runs when the game starts. From now on, analytics learns when the player leaves the game and returns. Also sends the events that
// couldn't be sent last time.
void AnalyticsService::Start() {
    // The sender collects events in packets, the "message boxes". All events contain ids of the player, which can change without
    // notice. So they are read again after each packet.
    parts.sender->onMessageBoxQueued.Add([ids = parts.identifiers] { ids->RefreshIdentifiers(); });
    parts.sender->onSenderError.Add([this](const std::exception_ptr& error, const std::string& message) {
        KeepClientError(error, message);
    });
    parts.sender->Start();   // sends the old events
    pausing = parts.appBehavior->onPause.Add([this] { AppBackground(); });
    resuming = parts.appBehavior->onResume.Add([this] { AppForeground(); });

    CheckSession();   // begins the first session
    if (parts.settings->legacyAppInit) {
        OnGameLoaded();   // older games don't report when they have loaded, and send no AppInit events
    } else {
        SendAppInit(AppInitTimeline::LoadStart);
    }
    if (parts.appBehavior->IsPaused()) AppBackground();   // the player has already left, before `pausing` could notice it
}

// Reports that the game begins to load, or that it has loaded.
void AnalyticsService::SendAppInit(AppInitTimeline timeline) {
    AppInit event{.timeline = timeline};
    event.header.customData = ToMap(parts.callbacks.sessionStartCustomData());
    Send(event);
}

// --- Sending

// Fills in what all events report: the game, the device, the player, the time, the session.
void AnalyticsService::FillHeader(EventHeader& header) {
    const auto& common = *parts.settings->commonSettings;
    Assign(header.game, parts.settings->GetGame());   // throws if the settings name no game, which is the only required value
    header.deviceId = parts.identifiers->GetDeviceId();
    header.userId = parts.identifiers->GetUserId();
    header.appVersion = common.applicationVersion;
    // The optimization evaluation in which the player takes part, if any, and the configuration with which the game runs.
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

// Called after each analytics event. Events usually wait in memory for a few seconds, so that several are sent together. Purchases,
// and starting or leaving the game, are too important for that: they are saved on disk and sent at once.
void AnalyticsService::AfterSending(const SentEvent& event) {
    // Older games (`legacyAppInit`) report their start with another event.
    const int appStartId = parts.settings->legacyAppInit ? AppForegroundedAndInit::schemaId : AppInit::schemaId;
    const bool isImportant = event.schemaId == Transaction::schemaId || event.schemaId == AppBackgrounded::schemaId ||
                             event.schemaId == appStartId;
    if (isImportant) parts.sender->PrepareMessageBox();   // saves and sends all events that are waiting
    NoteBalances(event);
}

// ItemAction events tell analytics what the player owns, for example how much gold. Later events only refer to the id of such an
// event. Most refer to the latest one. But the end of a round (an attempt at a level) refers to the latest one before the round.
void AnalyticsService::NoteBalances(const SentEvent& event) {
    if (event.schemaId == ItemAction::schemaId) {
        latestBalances = event.uuid;
        if (!balancesBeforeRound) balancesBeforeRound = latestBalances;   // the end of a round always needs an id
    }
    if (event.schemaId == RoundStart::schemaId) balancesBeforeRound = latestBalances;
}

// Called if analytics events couldn't be saved or sent. Such errors are reported as events, too, but only after the next event.
void AnalyticsService::KeepClientError(const std::exception_ptr& error, const std::string& message) {
    if (isSendingClientErrors) return;   // otherwise, reporting an error could cause errors forever
    const std::string stack = error ? Engine::DescribeError(error) : "";
    clientErrors.push_back({parts.timeFunctions->GetCurrentTimeMillis(), message, stack});
}

// Called after each event. If events couldn't be saved or sent since the last call, reports these errors as events, too.
void AnalyticsService::SendClientErrors() {
    if (isSendingClientErrors || clientErrors.empty()) return;
    isSendingClientErrors = true;   // lets KeepClientError() ignore errors of the events below, or this could go on forever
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

// Runs once, when the game has loaded. Before that, the game doesn't know its player. Now it can tell analytics that they have
// entered the game, and what they own.
void AnalyticsService::OnGameLoaded() {
    if (isAppInitialized) return;
    isAppInitialized = true;
    parts.identifiers->RefreshIdentifiers();   // the game can provide ids of the player from now on
    AppForeground();                           // reports that the player has entered the game
    SendBalances();
    const bool isOldGame = parts.settings->legacyAppInit;   // analytics expects no events about loading from old games
    if (!isOldGame) SendAppInit(AppInitTimeline::LoadEnd);
}

// Tells analytics what the player owns when the game starts, for example how much gold. Later events refer to this one. Usually,
// such an event also says what the player has bought, won or spent. Here, nothing has changed, so most of its fields stay empty.
void AnalyticsService::SendBalances() {
    ItemAction event{.action = Action::NoChange};
    SendEvent(event, [this](ItemAction& record) {
        Assign(record.balances, parts.callbacks.gameBalances());
        record.playerState = parts.callbacks.playerState();
    });
}

// Runs when the game starts, and begins the first session. Also runs when the player returns to the game, and begins a new session
// if they were away for too long, or if SetRestrictedDeviceId() has ended the last one.
void AnalyticsService::CheckSession() {
    const std::int64_t now = parts.timeFunctions->GetCurrentTimeMillis();
    const bool isOver = backgroundedAt && now - *backgroundedAt > parts.settings->prefs.sessionTimeout.count();
    if (mustBeginSession || isOver) {
        mustBeginSession = false;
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
    CheckSession();   // begins a new session if the old one has ended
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
    // While the game loads, `isPlaying` is always false, and doesn't tell whether the player has left.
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

// Protects the privacy of children. Call this when the player's age class changes. Analytics events usually contain several ids of
// the player and the phone. For a child, `id` is the only id in later events, and the server is asked to mask the IP address. For
// other players, `id` is empty, and events contain all ids.
void AnalyticsService::SetRestrictedDeviceId(const std::optional<std::string>& id, OptionalAge ageClass,
                                             OptionalAge previousAgeClass) {
    if (isPlaying && ageClass) SetAgeState(ageClass, previousAgeClass);   // reports the age class
    if (isPlaying && id) {
        AppBackground();           // reports the end of the session. This event still contains the other ids.
        mustBeginSession = true;   // when the player has left the game and returns
    }
    parts.identifiers->SetRestrictedDeviceId(id);
    parts.sender->maskIpAddress = id.has_value();   // must come last, because SetAgeState() also sets it
}

// Describes the player's position by 10 distances, so that the position itself stays secret. Each is the distance to the nearer one
// of two random points, which only this phone knows.
GeoDistanceEmbeddedPoint AnalyticsService::EmbedGeoDistancePoint(const Coordinate& coordinate) {
    constexpr int distances = 10, pointsPerDistance = 2;
    if (!geoDistanceEmbedder) {
        geoDistanceEmbedder.emplace(AnalyticsGeoDistanceEmbedder::LoadSeed(parts.folder), distances, pointsPerDistance);
    }
    return {geoDistanceEmbedder->GetEmbedderDigest(), geoDistanceEmbedder->Embed(coordinate)};
}

}  // namespace Vantor::AnalyticsSdk
