#include "game/analytics/hub/AnalyticsEvent.h"

#include <algorithm>

namespace Corvex::AnalyticsDataDispatching {

void AnalyticsEvent<>::Change(const auto& change) {
    Subscriptions old = subscriptions;
    Subscriptions next;
    do {
        auto list = old ? *old : std::vector<AnalyticsSubscription>();
        change(list);
        next = list.empty() ? nullptr : std::make_shared<const std::vector<AnalyticsSubscription>>(std::move(list));
    } while (!subscriptions.compare_exchange_weak(old, next));
}

void AnalyticsEvent<>::Append(const AnalyticsSubscription& subscription) {
    Change([&](auto& list) { list.push_back(subscription); });
}

void AnalyticsEvent<>::RemoveLast(const AnalyticsSubscription& subscription) {
    Change([&](auto& list) {
        const auto found = std::find(list.rbegin(), list.rend(), subscription);
        if (found != list.rend()) list.erase(std::next(found).base());
    });
}

}  // namespace Corvex::AnalyticsDataDispatching
