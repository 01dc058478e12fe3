#pragma once

#include <atomic>
#include <concepts>
#include <memory>
#include <string_view>
#include <vector>

#include "game/analytics/hub/PlayerSnapshots.h"
#include "game/analytics/sinks/AnalyticsDataDispatcherBase.h"

namespace Corvex::AnalyticsDataDispatching {

// An event as services receive it, together with data about the player.
template <class Record = AnalyticsData>
struct AnalyticsEventArgs {
    std::string_view eventName;          // for example "LevelWon"
    std::shared_ptr<Record> eventData;   // never null, but empty for a PLAIN_EVENT
    const PlayerSnapshots& player;
};

// Calls a function that handles an event: a method of a sink, or a static function.
template <auto handler>
struct AnalyticsHandler;

template <class T, class R, void (T::*method)(const AnalyticsEventArgs<R>&)>
struct AnalyticsHandler<method> {
    using Sink = T;
    using Record = R;
    static void Call(AnalyticsDataDispatcherBase* sink, const AnalyticsEventArgs<>& e) {
        (static_cast<T*>(sink)->*method)({e.eventName, std::static_pointer_cast<R>(e.eventData), e.player});
    }
};

template <class R, void (*function)(const AnalyticsEventArgs<R>&)>
struct AnalyticsHandler<function> {
    using Sink = AnalyticsDataDispatcherBase;
    using Record = R;
    static void Call(AnalyticsDataDispatcherBase*, const AnalyticsEventArgs<>& e) {
        function({e.eventName, std::static_pointer_cast<R>(e.eventData), e.player});
    }
};

template <auto handler, class Record>
concept HandlerOf = std::same_as<typename AnalyticsHandler<handler>::Record, Record>;

struct AnalyticsSubscription {
    AnalyticsDataDispatcherBase* sink;    // null for a static function
    void (*call)(AnalyticsDataDispatcherBase* sink, const AnalyticsEventArgs<>& e);
    std::string_view handlerName;         // for example "OnLevelWon"

    bool operator==(const AnalyticsSubscription& other) const { return sink == other.sink && call == other.call; }
};

// Returns the name of a function, without its class. The compiler puts it into the name of this template.
template <auto handler>
constexpr std::string_view GetHandlerName() {
    std::string_view text = __PRETTY_FUNCTION__;   // "… [handler = &Corvex::Sink::OnLevelWon]"
    text.remove_suffix(1);
    return text.substr(text.rfind(':') + 1);
}

// An event of AnalyticsDataDispatcher. Sinks subscribe to it:
//
//     analytics.onLevelWon.Add<&AnalyticsDataDispatcherFB::OnLevelWon>(this);
//
// Any thread can subscribe, even while the event is being delivered. The new sink then only gets later events.
template <class Record = AnalyticsData>
class AnalyticsEvent;

template <>
class AnalyticsEvent<> {
public:
    using Subscriptions = std::shared_ptr<const std::vector<AnalyticsSubscription>>;

    explicit AnalyticsEvent(std::string_view name) : name(name) {}

    template <auto handler>
        requires HandlerOf<handler, AnalyticsData>
    void Add(typename AnalyticsHandler<handler>::Sink* sink = nullptr) { Append(MakeSubscription<handler>(sink)); }
    template <auto handler>
    void Remove(typename AnalyticsHandler<handler>::Sink* sink = nullptr) {
        RemoveLast(MakeSubscription<handler>(sink));
    }

    std::string_view GetName() const { return name; }
    Subscriptions GetSubscriptions() const { return subscriptions; }   // null if there are no subscribers

protected:
    template <auto handler>
    static AnalyticsSubscription MakeSubscription(AnalyticsDataDispatcherBase* sink) {
        return {sink, &AnalyticsHandler<handler>::Call, GetHandlerName<handler>()};
    }
    void Append(const AnalyticsSubscription& subscription);
    void RemoveLast(const AnalyticsSubscription& subscription);

private:
    void Change(const auto& change);

    std::string_view name;
    std::atomic<Subscriptions> subscriptions;
};

template <class Record>
class AnalyticsEvent : public AnalyticsEvent<> {
public:
    using AnalyticsEvent<>::AnalyticsEvent;
    using AnalyticsEvent<>::Add;

    template <auto handler>
        requires HandlerOf<handler, Record>
    void Add(typename AnalyticsHandler<handler>::Sink* sink = nullptr) { Append(MakeSubscription<handler>(sink)); }
};

}  // namespace Corvex::AnalyticsDataDispatching
