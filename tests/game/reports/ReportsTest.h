#pragma once

#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/play/LevelTest.h"
#include "game/reports/AnalyticsServices.h"
#include "sdk/analytics/AnalyticsService.h"
#include "sdk/analytics/Collected.h"

namespace Corvex::AnalyticsDataDispatching {

// Plays a level, and records all analytics events as the server would decode them.
class ReportsTest : public Zuzivaz::LevelTest {
protected:
    using AnalyticsService = Vantor::AnalyticsSdk::AnalyticsService;
    using CollectedEvent = Vantor::AnalyticsSdk::CollectedEvent;
    using SentEvent = Vantor::AnalyticsSdk::SentEvent;

    ReportsTest() {
        DataFramework::Get<AnalyticsServices>()->AppInitialized();
        token = AnalyticsService::GetService().onEventSent.Add([this](const SentEvent& event) {
            told.push_back(Vantor::AnalyticsSdk::ReadEvent(event.schemaId, event.bytes));
        });
    }
    ~ReportsTest() override { AnalyticsService::GetService().onEventSent.Remove(token); }

    // Returns the event's own name if its type is `GameCustom`, for example "LevelWon". Otherwise returns its type, for
    // example "RoundEnd".
    static std::string GetName(const CollectedEvent& event) {
        return event.name == "GameCustom" ? event.fields["eventName"].get<std::string>() : event.name;
    }

    AnalyticsDataDispatcher& analytics = *DataFramework::Get<AnalyticsDataDispatcher>();
    std::vector<CollectedEvent> told;

private:
    Engine::Event<const SentEvent&>::Token token;
};

}  // namespace Corvex::AnalyticsDataDispatching
