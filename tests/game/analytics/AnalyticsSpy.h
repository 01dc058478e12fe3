#pragma once

#include <memory>
#include <string>
#include <vector>

#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/AnalyticsData.h"

namespace Corvex::AnalyticsDataDispatching {

// Records all analytics events.
class AnalyticsSpy : public AnalyticsDataDispatcherBase {
public:
    explicit AnalyticsSpy(AnalyticsDataDispatcher& analytics) {
        for (AnalyticsEvent<>* event : analytics.GetEvents()) event->Add<&AnalyticsSpy::OnEvent>(this);
    }

    // Returns the records of all events with this name. Records are shared, so they may have changed since the event.
    std::vector<std::shared_ptr<AnalyticsData>> Get(std::string_view eventName) const {
        std::vector<std::shared_ptr<AnalyticsData>> found;
        for (const auto& [name, data] : events) {
            if (name == eventName) found.push_back(data);
        }
        return found;
    }

    std::vector<std::pair<std::string_view, std::shared_ptr<AnalyticsData>>> events;

private:
    void OnEvent(const AnalyticsEventArgs<>& e) { events.emplace_back(e.eventName, e.eventData); }
};

// Returns a record as text, for example "level.score=5 level.won=True". Nothing follows the "=" if a key has no value.
inline std::string ToText(const AnalyticsData& record) {
    std::string text;
    for (const auto& [key, value] : record.GetDataDict()) {
        text += fmt::format("{}{}={}", text.empty() ? "" : " ", key, value.ToText());
    }
    return text;
}

}  // namespace Corvex::AnalyticsDataDispatching
