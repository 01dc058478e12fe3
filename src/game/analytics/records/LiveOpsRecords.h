#pragma once

#include "game/analytics/records/AnalyticsData.h"

namespace Corvex::AnalyticsDataDispatching {

// An offer or a small task ("micro event"). LiveOpsReports adds the entries, for example "offer.id" or "microEvent.goalTarget".
struct AnalyticsTriggerConfigurableData : PrefixedAnalyticsData {
    using PrefixedAnalyticsData::PrefixedAnalyticsData;
};

// A timed event, and the player's progress in it. Features can add their own entries.
struct AnalyticsCorvexEventData : AnalyticsData {
    KEYED(std::string, EventType, "eventProgression.eventType")
    KEYED(std::string, EventId, "eventProgression.eventId")
    KEYED(int, EventNumericId, "eventProgression.numericId")
    KEYED(std::string, EventSubId, "eventProgression.subId")
    KEYED(std::string, ImpressionId, "eventProgression.impressionId")
    KEYED(std::string, Reason, "eventProgression.reason")
};

struct AnalyticsCorvexEventProgressionData : AnalyticsCorvexEventData {
    using TaskType = vn::analytics::event::TaskType;
    using Timeline = vn::analytics::event::GameTaskTimeline;

    KEYED_OR_ZERO(TaskType, TaskType, "eventProgression.taskType")
    KEYED_OR_ZERO(Timeline, Timeline, "eventProgression.timeline")
};

struct AnalyticsCorvexEventConfigurationData : AnalyticsCorvexEventData {
    KEYED(std::int64_t, StartTimestamp, "offer.startTimestamp")
    KEYED(std::int64_t, EndTimestamp, "offer.endTimestamp")
    KEYED(bool, UseLocalTime, "offer.useLocalTime")
    KEYED(std::int64_t, Duration, "offer.duration")
};

// The popup for players who come back every day.
struct AnalyticsComebackData : AnalyticsData {
    KEYED(float, DaysSinceLastSeenDay, "comeback.daysSinceLastseenDay")
    KEYED(int, DaysClaimed, "comeback.daysClaimed")
    KEYED(bool, IsInStreak, "comeback.isInStreak")
    KEYED(bool, WatchedAd, "comeback.watchedAd")
    KEYED(bool, ReachedGift, "comeback.reachedGift")
    KEYED(float, SecondsRemaining, "comeback.secondsRemaining")
};

}  // namespace Corvex::AnalyticsDataDispatching
