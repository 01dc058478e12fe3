#include "game/analytics/hub/AnalyticsEvent.h"

#include <algorithm>

namespace Corvex::AnalyticsDataDispatching {

// Replaces the list of subscriptions by a changed copy, so that other threads can go on reading the old list. If another thread has
// replaced the list meanwhile, changes that one instead.
void AnalyticsEvent<>::Change(const auto& change) {
    Subscriptions oldList = subscriptions;
    Subscriptions newList;
    do {
        auto copy = oldList ? *oldList : std::vector<AnalyticsSubscription>();
        change(copy);
        newList = copy.empty() ? nullptr : std::make_shared<const std::vector<AnalyticsSubscription>>(std::move(copy));
    } while (!subscriptions.compare_exchange_weak(oldList, newList));   // updates `oldList` if it fails
}

void AnalyticsEvent<>::Append(const AnalyticsSubscription& subscription) {
    Change([&](auto& list) { list.push_back(subscription); });
}

// Removes one subscription. If a service has subscribed twice with the same function, the earlier subscription remains.
void AnalyticsEvent<>::RemoveLast(const AnalyticsSubscription& subscription) {
    Change([&](auto& list) {
        const auto found = std::find(list.rbegin(), list.rend(), subscription);
        if (found != list.rend()) list.erase(std::next(found).base());
    });
}

}  // namespace Corvex::AnalyticsDataDispatching
