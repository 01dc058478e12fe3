#pragma once

#include <cstdint>
#include <deque>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <thread>
#include <vector>

#include "engine/core/Json.h"
#include "engine/scene/Component.h"
#include "game/analytics/hub/AnalyticsEvent.h"
#include "game/foundation/hub/IStartable.h"
#include "game/foundation/logging/Logger.h"

namespace Corvex {

namespace AnalyticsDataDispatching {

#define EVENT(name, Record) struct Record;
#define PLAIN_EVENT(name)
#include "game/analytics/hub/AnalyticsEvents.inc"

enum class AnalyticsFireMode {
    Instant,
    LevelCache,     // sent if an error is logged during this level, otherwise dropped
    GeneralCache,   // sent when the next error is logged; only the latest 60 events are kept
};

// Holds the record of an event. Callers pass the record itself, or a std::shared_ptr if they still want to change the
// record after firing the event.
template <class Record>
struct SharedRecord {
    template <std::derived_from<Record> T>
    SharedRecord(T record) : record(std::make_shared<T>(std::move(record))) {}
    template <std::derived_from<Record> T>
    SharedRecord(std::shared_ptr<T> record) : record(std::move(record)) {}

    std::shared_ptr<Record> record;
};

// Passes the game's analytics events to the services that have subscribed to them, together with data about the player:
//
//     analytics->FireLevelWon(record);
//
// If one service throws, the others still get the event. Services that start late can call InvokeMissingEvents() to get
// the latest events. But an event is lost if no service had subscribed to it when it was fired.
//
// Any thread can fire events. Services get them on the main thread.
class AnalyticsDataDispatcher : public Engine::Component, public IStartable {
public:
#define EVENT(name, Record)                 \
    AnalyticsEvent<Record> on##name{#name}; \
    void Fire##name(SharedRecord<Record> data, AnalyticsFireMode mode = AnalyticsFireMode::Instant);
#define PLAIN_EVENT(name)             \
    AnalyticsEvent<> on##name{#name}; \
    void Fire##name(AnalyticsFireMode mode = AnalyticsFireMode::Instant);
#include "game/analytics/hub/AnalyticsEvents.inc"

    // Reports a log message. If the message is an error, all cached events are sent first.
    void FireLogEvent(SharedRecord<AnalyticsLogData> data, AnalyticsFireMode mode);
    void ClearCachedLevelEvents();
    void StopReporting();   // drops all events until the game is restarted; for use after the player's data was deleted

    std::vector<AnalyticsEvent<>*> GetEvents();
    void InvokeMissingEvents(AnalyticsDataDispatcherBase& sink);   // passes the latest events again, but only to this sink

    Engine::Routine Start() override;
    Engine::Routine LateStart() override { co_return; }

    static bool IsMilestone(int absoluteNumber);   // true for the levels whose wins are also reported as milestones

    // When each problem with the backend last occurred, in Unix milliseconds. SaveProblemTime() saves a new occurrence.
    static void SaveProblemTime(Logger::LogCode code);
    static inline std::map<Logger::LogCode, std::int64_t> lastProblemTimes;

    // Values from the analytics services that other services or the backend need.
    static inline std::optional<std::string> adId;
    static inline std::optional<bool> limitedAdTracking;
    std::string fullToken, deviceToken;   // for push notifications
    const Engine::Json& GetAdjustAttributionJson() const { return adjustAttributionJson; }
    void SetAdjustAttributionJson(Engine::Json attribution) { adjustAttributionJson = std::move(attribution); }
    const Engine::Json& GetFirebaseRemoteConfigJson() const { return firebaseRemoteConfigJson; }
    void SetFirebaseRemoteConfigJson(Engine::Json values) { firebaseRemoteConfigJson = std::move(values); }
    void HandleDeviceToken(const std::string& newFullToken, const std::string& newDeviceToken);

    ~AnalyticsDataDispatcher() override;

protected:
    void OnCreate() override;
    void OnFocus(bool hasFocus) override;

private:
    static constexpr std::size_t maxGeneralCachedEvents = 60;
    static constexpr std::size_t maxLastFiredEvents = 60;

    struct FiredEvent {
        const AnalyticsEvent<>* event;
        std::shared_ptr<AnalyticsData> data;             // null for a PLAIN_EVENT, which has no record
    };
    struct Delivery : FiredEvent {
        AnalyticsEvent<>::Subscriptions subscriptions;
        std::shared_ptr<const PlayerSnapshots> player = nullptr;   // if null, the player's data is collected on delivery
    };

    void Fire(FiredEvent fired, AnalyticsFireMode mode);
    void Remember(FiredEvent fired);
    void DeliverOrCache(Delivery delivery, AnalyticsFireMode mode);
    void Deliver(const Delivery& delivery, const AnalyticsDataDispatcherBase* onlyTo = nullptr);
    void FireCachedEvents();
    std::shared_ptr<const PlayerSnapshots> GeneratePlayerSnapshots() const;

    const std::thread::id mainThread = std::this_thread::get_id();   // the thread that creates this object
    std::vector<Delivery> cachedLevelEvents;
    std::deque<Delivery> generalCachedEvents;
    // True while the services handle a log message. Messages that they log meanwhile aren't reported, to avoid an endless loop.
    bool isFiringLog = false;

    std::atomic<bool> isSilent = false;

    std::mutex lastFiredEventsLock;
    std::deque<FiredEvent> lastFiredEvents;

    Engine::Json adjustAttributionJson, firebaseRemoteConfigJson = Engine::Json::object();
    std::unique_ptr<AnalyticsDataDispatcherBase> fileSink;
};

}  // namespace AnalyticsDataDispatching
}  // namespace Corvex
