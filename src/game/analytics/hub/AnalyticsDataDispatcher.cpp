#include "game/analytics/hub/AnalyticsDataDispatcher.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/core/Worker.h"
#include "engine/platform/Platform.h"
#include "engine/scene/ComponentTypes.h"
#include "game/analytics/hub/IAdsStart.h"
#include "game/analytics/hub/IAnalyticsServices.h"
#include "game/analytics/hub/LoggerAnalytics.h"
#include "game/analytics/records/AnalyticsAdData.h"
#include "game/analytics/records/AnalyticsIAPData.h"
#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/analytics/records/AnalyticsLevelData.h"
#include "game/analytics/records/AppRecords.h"
#include "game/analytics/records/LevelFeatureRecords.h"
#include "game/analytics/records/LiveOpsRecords.h"
#include "game/analytics/records/ServiceRecords.h"
#include "game/analytics/records/SocialRecords.h"
#include "game/analytics/sinks/AnalyticsDataDispatcherFile.h"
#include "game/analytics/sinks/IAdjust.h"
#include "game/device/NetworkReachabilityChecker.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/hub/MainThreadDispatcher.h"
#include "game/foundation/logging/TimeLogger.h"

namespace Corvex::AnalyticsDataDispatching {

REGISTER_COMPONENT(AnalyticsDataDispatcher)

namespace {

// Sets a flag, and restores its old value when this object is destroyed.
class ScopedFlag {
public:
    ScopedFlag(bool& flag, bool value) : flag(flag), before(std::exchange(flag, value)) {}
    ~ScopedFlag() { flag = before; }

private:
    bool& flag;
    bool before;
};

constexpr int milestoneLevelNumbers[] = {18, 21, 41, 61, 81, 101, 151, 201};   // counted from 1, over all cities

std::string GetFullName(const AnalyticsSubscription& subscription) {
    const auto* sink = subscription.sink;
    return fmt::format("[{}]{}", sink ? Engine::DemangleTypeName(typeid(*sink)) : "", subscription.handlerName);
}

}  // namespace

#define EVENT(name, Record)                                                                       \
    void AnalyticsDataDispatcher::Fire##name(SharedRecord<Record> data, AnalyticsFireMode mode) { \
        Fire({&on##name, std::move(data.record)}, mode);                                          \
    }
#define PLAIN_EVENT(name) \
    void AnalyticsDataDispatcher::Fire##name(AnalyticsFireMode mode) { Fire({&on##name, nullptr}, mode); }
#include "game/analytics/hub/AnalyticsEvents.inc"

// Lists all events from AnalyticsEvents.inc, for services that subscribe to everything.
std::vector<AnalyticsEvent<>*> AnalyticsDataDispatcher::GetEvents() {
#define EVENT(name, Record) &on##name,
#define PLAIN_EVENT(name) &on##name,
    return {
#include "game/analytics/hub/AnalyticsEvents.inc"
    };
}

AnalyticsDataDispatcher::~AnalyticsDataDispatcher() = default;

// In development builds, all events are also written to a file.
void AnalyticsDataDispatcher::OnCreate() {
    if (Engine::Platform::IsDevelopmentBuild()) fileSink = std::make_unique<AnalyticsDataDispatcherFile>(*this);
    if (const auto network = GetComponent<NetworkReachabilityChecker>()) {
        network->networkReachabilityChanged.Add(*this, [this](const NetworkReachabilityChangedEventArgs& args) {
            FireNetworkChanged(AnalyticsNetworkData().SetStatus(Engine::ToName(args.networkReachability)));
        });
    }
}

// Starts the analytics services. The game's start waits until the player has been asked how their data may be used.
Engine::Routine AnalyticsDataDispatcher::Start() {
    TimeLogger::Log("AnalyticsDataDispatcher.Load Start");
    Logger::AddLogger(std::make_shared<LoggerAnalytics>(this));
    if (const auto services = DataFramework::Find<IAnalyticsServices>()) {
        Engine::Guard([&] { services->Subscribe(*this); }, "while starting analytics");
    }
    if (const auto ads = DataFramework::Find<IAdsStart>()) co_await ads->StartWithConsent();
    TimeLogger::Log("AnalyticsDataDispatcher.Load End");
}

void AnalyticsDataDispatcher::OnFocus(bool hasFocus) { FireApplicationFocused(AnalyticsFocusData().SetIsFocused(hasFocus)); }

void AnalyticsDataDispatcher::HandleDeviceToken(const std::string& newFullToken, const std::string& newDeviceToken) {
    fullToken = newFullToken;
    deviceToken = newDeviceToken;
    if (IAdjust::instance) IAdjust::instance->SetPushToken(deviceToken);
}

// --- Firing

// Called when something happens that is reported to analytics, for example when the player wins a level. Passes the event to the
// analytics services that have subscribed to it.
void AnalyticsDataDispatcher::Fire(FiredEvent fired, AnalyticsFireMode mode) {
    if (isSilent) return;   // the player's data was deleted, so nothing may be reported any more
    const auto subscriptions = fired.event->GetSubscriptions();
    if (!subscriptions) return;   // no service wants to know about this event
    DeliverOrCache({fired, subscriptions}, mode);
    Remember(std::move(fired));   // some services start later than others, and then ask for the latest events
}

void AnalyticsDataDispatcher::StopReporting() {
    isSilent = true;
    cachedLevelEvents.clear();
    generalCachedEvents.clear();
}

void AnalyticsDataDispatcher::Remember(FiredEvent fired) {
    std::scoped_lock lock(lastFiredEventsLock);
    if (lastFiredEvents.size() == maxLastFiredEvents) lastFiredEvents.pop_front();
    lastFiredEvents.push_back(std::move(fired));
}

// Passes an event to the analytics services. Some events only help to explain an error. They wait in a cache, and are sent if the
// game logs an error later.
void AnalyticsDataDispatcher::DeliverOrCache(Delivery delivery, AnalyticsFireMode mode) {
    const bool isMainThread = std::this_thread::get_id() == mainThread;
    if (!isMainThread) {   // the services must be called on the main thread
        return MainThreadDispatcher::Enqueue([self = Engine::Hold(this), delivery = std::move(delivery), mode] {
            self->DeliverOrCache(delivery, mode);
        });
    }
    // A service may log something while it handles a log message. FireLogEvent() ignores that as long as this flag is set.
    // Otherwise the service would get its own message, and log again, without an end.
    const ScopedFlag flag(isFiringLog, isFiringLog || delivery.event == &onLog);
    // The services also get the player's state, such as their gold. It must be as old as the event's own data, so it is copied
    // before the event waits in a cache. For an event without data, Deliver() copies the state.
    if (delivery.data) delivery.player = GeneratePlayerSnapshots();
    switch (mode) {
        case AnalyticsFireMode::Instant: return Deliver(delivery);
        case AnalyticsFireMode::LevelCache: return cachedLevelEvents.push_back(std::move(delivery));   // cleared after each level
        case AnalyticsFireMode::GeneralCache:   // always keeps the latest events
            if (generalCachedEvents.size() == maxGeneralCachedEvents) generalCachedEvents.pop_front();
            return generalCachedEvents.push_back(std::move(delivery));
    }
}

// Passes an event to all analytics services that have subscribed to it. If `onlyTo` isn't null, only this service gets the event,
// because it has started later than the others, which already have the event.
void AnalyticsDataDispatcher::Deliver(const Delivery& delivery, const AnalyticsDataDispatcherBase* onlyTo) {
    const auto player = delivery.player ? delivery.player : GeneratePlayerSnapshots();
    for (const AnalyticsSubscription& subscription : *delivery.subscriptions) {
        if (onlyTo && subscription.sink != onlyTo) continue;
        try {
            const auto data = delivery.data ? delivery.data : std::make_shared<AnalyticsData>();
            subscription.call(subscription.sink, {delivery.event->GetName(), data, *player});
        } catch (...) {   // the other services must still get the event
            // The log names two functions: the one that subscribed to this event last, and the one that has failed. Usually, their
            // names also tell which event it was, for example "[…]OnLevelWon".
            const std::string latestSubscriber = GetFullName(delivery.subscriptions->back());
            Engine::Log::Error("Failed to fire event for {} and invocation {}.", latestSubscriber, GetFullName(subscription));
            Engine::Log::WriteException(std::current_exception());
        }
    }
}

// --- Cached events

// Reports a warning or an error. The events in the cache tell what the player did before an error, so they are sent first. Warnings
// and the frequent errors of ads don't need them.
void AnalyticsDataDispatcher::FireLogEvent(SharedRecord<AnalyticsLogData> data, AnalyticsFireMode mode) {
    if (isFiringLog) return;   // a service has logged this while it was handling another message
    const bool isAboutAds = data.record->GetPosition().value_or("").starts_with("Corvex::Ads::AdMob");
    const bool isWarning = data.record->logType == Engine::LogType::Warning;
    const bool needsEarlierEvents = !isWarning && !isAboutAds;
    if (needsEarlierEvents) FireCachedEvents();
    FireLog(std::move(data), mode);
}

void AnalyticsDataDispatcher::FireCachedEvents() {
    for (const Delivery& delivery : std::exchange(cachedLevelEvents, {})) Deliver(delivery);
    for (const Delivery& delivery : std::exchange(generalCachedEvents, {})) Deliver(delivery);
}

// Frees the events on another thread. Each has a snapshot of the player's data, so freeing all events of a level would
// take too long for one frame.
void AnalyticsDataDispatcher::ClearCachedLevelEvents() {
    if (cachedLevelEvents.empty()) return;
    static Engine::Worker worker;
    worker.Run([old = std::make_shared<std::vector<Delivery>>(std::exchange(cachedLevelEvents, {}))] { old->clear(); });
}

// Passes the latest events to a service that has just started. Works on a copy, because the service may fire events itself.
void AnalyticsDataDispatcher::InvokeMissingEvents(AnalyticsDataDispatcherBase& sink) {
    std::unique_lock lock(lastFiredEventsLock);
    const auto missedEvents = lastFiredEvents;
    lock.unlock();
    for (const FiredEvent& fired : missedEvents) {
        // If the service logs something while it handles a log message, FireLogEvent() ignores that as long as this flag is set.
        const ScopedFlag flag(isFiringLog, isFiringLog || fired.event == &onLog);
        if (const auto subscriptions = fired.event->GetSubscriptions()) Deliver({fired, subscriptions}, &sink);
    }
}

// --- Helpers

std::shared_ptr<const PlayerSnapshots> AnalyticsDataDispatcher::GeneratePlayerSnapshots() const {
    const auto services = DataFramework::Find<IAnalyticsServices>();
    return services ? services->TakeSnapshots() : std::make_shared<PlayerSnapshots>();
}

bool AnalyticsDataDispatcher::IsMilestone(int absoluteNumber) {
    return std::ranges::find(milestoneLevelNumbers, absoluteNumber) != std::end(milestoneLevelNumbers);
}

void AnalyticsDataDispatcher::SaveProblemTime(Logger::LogCode code) {
    lastProblemTimes[code] = Engine::Clock::GetUnixMilliseconds();
}

}  // namespace Corvex::AnalyticsDataDispatching
