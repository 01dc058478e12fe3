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
    LevelCache,     // waits for an error to be logged, and is forgotten when the level ends without one
    GeneralCache,   // waits for an error too; the latest 60 do
};

// A record for the hub: handed over, or shared by a caller who goes on filling it.
template <class Record>
struct SharedRecord {
    template <std::derived_from<Record> T>
    SharedRecord(T record) : record(std::make_shared<T>(std::move(record))) {}
    template <std::derived_from<Record> T>
    SharedRecord(std::shared_ptr<T> record) : record(std::move(record)) {}

    std::shared_ptr<Record> record;
};

// Where the game reports what happens. The hub adds how the player stands, and tells every service that subscribed; an
// error in one of them harms neither the others nor the game. It remembers the latest events for services that start
// late, but what nobody listens to is forgotten at once.
//
//     analytics->FireLevelWon(record);
//
// Any thread may fire; services hear everything on the main one.
class AnalyticsDataDispatcher : public Engine::Component, public IStartable {
public:
#define EVENT(name, Record)                 \
    AnalyticsEvent<Record> on##name{#name}; \
    void Fire##name(SharedRecord<Record> data, AnalyticsFireMode mode = AnalyticsFireMode::Instant);
#define PLAIN_EVENT(name)             \
    AnalyticsEvent<> on##name{#name}; \
    void Fire##name(AnalyticsFireMode mode = AnalyticsFireMode::Instant);
#include "game/analytics/hub/AnalyticsEvents.inc"

    void FireLogEvent(SharedRecord<AnalyticsLogData> data, AnalyticsFireMode mode);   // what waited for it goes first
    void ClearCachedLevelEvents();
    void FallSilent();   // until the next start: the player has gone, and nobody is told anything any more

    std::vector<AnalyticsEvent<>*> GetEvents();
    void InvokeMissingEvents(AnalyticsDataDispatcherBase& sink);   // tells it the latest events that it subscribed to

    Engine::Routine Start() override;
    Engine::Routine LateStart() override { co_return; }

    static bool IsSpecialLevel(int absoluteNumber);   // a milestone that services count

    // When a trouble with the connection was last seen, in Unix milliseconds.
    static void LogTimeFor(Logger::LogCode code);
    static inline std::map<Logger::LogCode, std::int64_t> loggedTimestamps;

    // What the services found out about the device, for each other and for the backend.
    static inline std::optional<std::string> adId;
    static inline std::optional<bool> limitedAdTracking;
    std::string fullToken, deviceToken;   // for messages to the device
    const Engine::Json& GetAdjustAttributionJson() const { return adjustAttributionJson; }
    void SetAdjustAttributionJson(Engine::Json attribution) { adjustAttributionJson = std::move(attribution); }
    const Engine::Json& GetFirebaseRemoteConfigJson() const { return firebaseRemoteConfigJson; }   // what is tuned from outside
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
        std::shared_ptr<AnalyticsData> data;             // none for a plain event
    };
    struct Delivery : FiredEvent {
        AnalyticsEvent<>::Subscriptions subscriptions;
        std::shared_ptr<const PlayerSnapshots> player;   // none: as he is when it is delivered
    };

    void Fire(FiredEvent fired, AnalyticsFireMode mode);
    void Remember(FiredEvent fired);
    void FireEvent(Delivery delivery, AnalyticsFireMode mode);
    void Deliver(const Delivery& delivery, const AnalyticsDataDispatcherBase* onlyTo = nullptr);
    void FireCachedEvents();
    std::shared_ptr<const PlayerSnapshots> GeneratePlayerSnapshots() const;

    const std::thread::id mainThread = std::this_thread::get_id();   // which makes the hub
    std::vector<Delivery> cachedLevelEvents;
    std::deque<Delivery> generalCachedEvents;
    bool isFiringLog = false;   // what is logged meanwhile is no event, or it would never end

    std::atomic<bool> isSilent = false;

    std::mutex lastFiredEventsLock;
    std::deque<FiredEvent> lastFiredEvents;

    Engine::Json adjustAttributionJson, firebaseRemoteConfigJson = Engine::Json::object();
    std::unique_ptr<AnalyticsDataDispatcherBase> fileSink;
};

}  // namespace AnalyticsDataDispatching
}  // namespace Corvex
