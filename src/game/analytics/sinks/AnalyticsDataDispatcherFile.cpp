#include "game/analytics/sinks/AnalyticsDataDispatcherFile.h"

#include <algorithm>

#include "engine/platform/Files.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/foundation/extensions/DateTimeExtension.h"

namespace Corvex::AnalyticsDataDispatching {

AnalyticsDataDispatcherFile::AnalyticsDataDispatcherFile(AnalyticsDataDispatcher& analytics)
    : file(Engine::Files::GetDataFolder() / "analytics.txt") {
    for (AnalyticsEvent<>* event : analytics.GetEvents()) event->Add<&AnalyticsDataDispatcherFile::OnEvent>(this);
}

// Writes a line such as "2024-03-05 07:08:09.25 LevelWon level.score=500 level.newStars=3".
void AnalyticsDataDispatcherFile::OnEvent(const AnalyticsEventArgs<>& e) {
    file << Extension::DateTimeExtension::ToAnalyticsDateString(Engine::Clock::GetUtc()) << ' ' << e.eventName;
    for (const auto& [key, value] : e.eventData->GetDataDict()) {
        if (value.IsNull()) continue;
        std::string text = value.ToText();
        std::ranges::replace(text, '\n', '|');
        file << ' ' << key << '=' << text;
    }
    file << std::endl;
}

}  // namespace Corvex::AnalyticsDataDispatching
