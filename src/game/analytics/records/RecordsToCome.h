#pragma once

#include "engine/core/JsonRecord.h"
#include "game/analytics/records/AnalyticsIAPData.h"

// Records of the calendar: offers, micro events and timed events. They are made of the configuration and its saved state,
// which stand above this room, and are read as they come.
namespace Corvex::AnalyticsDataDispatching {

struct AnalyticsInitialLoadData : AnalyticsData {
    KEYED(std::string, GameLanguage, "initialLoad.gameLanguage")
    KEYED(bool, LimitAdTracking, "initialLoad.limitAdTracking")
    KEYED(int, NumFriendsPlaying, "initialLoad.numFriendsPlaying")
};

// Hearts and gifts between friends.
struct AnalyticsGiftingData : AnalyticsData {
    KEYED(std::string, FriendFBId, "gifting.friendFBId")
    KEYED(std::string, Type, "gifting.type")
    KEYED(std::string, GiftId, "gifting.giftId")
    KEYED(std::string, ProductId, "gifting.productId")
};

struct AnalyticsFreeGoldAdData : AnalyticsData {
    KEYED(int, WatchedCount, "freeGoldAd.watchedCount")
};

struct AnalyticsComebackData : AnalyticsData {
    KEYED(float, DaysSinceLastSeenDay, "comeback.daysSinceLastseenDay")
    KEYED(int, DaysClaimed, "comeback.daysClaimed")
    KEYED(bool, IsInStreak, "comeback.isInStreak")
    KEYED(bool, WatchedAd, "comeback.watchedAd")
    KEYED(bool, ReachedGift, "comeback.reachedGift")
    KEYED(float, SecondsRemaining, "comeback.secondsRemaining")
};

// The name of a member, or of one that there may be.
template <class T>
std::optional<std::string> GetMemberName(const T& value) {
    if constexpr (std::is_enum_v<T>) {
        return Engine::ToName(value);
    } else {
        return value ? std::optional(Engine::ToName(*value)) : std::nullopt;
    }
}

template <class T>
void AddSection(AnalyticsData& data, const T& section, const std::string& prefix) {
    data.AddAnalyticsData(Engine::ToJson(section, Engine::JsonFields::WithoutDefaults), prefix);
}

// A timed event, and how the player stands in it.
struct AnalyticsCorvexEventData : AnalyticsData {
    KEYED(std::string, EventType, "eventProgression.eventType")
    KEYED(std::string, EventId, "eventProgression.eventId")
    KEYED(int, EventNumericId, "eventProgression.numericId")
    KEYED(std::string, EventSubId, "eventProgression.subId")
    KEYED(std::string, ImpressionId, "eventProgression.impressionId")
    KEYED(std::string, Placement, "eventProgression.placement")
    KEYED(std::string, Reason, "eventProgression.reason")

    AnalyticsCorvexEventData(const auto& event, const auto& setting, const auto& placement, const std::string& reason) {
        SetEventType(setting.GetEventCompleteType());
        GetDataDict()["eventProgression.eventGroup"] = setting.GetEventType();
        SetEventId(setting.GetId())
            .SetEventNumericId(setting.GetNumericId())
            .SetEventSubId(setting.GetCurrentConfigurableSubId())
            .SetImpressionId(setting.GetImpressionId().GetValue())
            .SetReason(reason)
            .SetPlacement(GetMemberName(placement));
    }
};

struct AnalyticsCorvexEventProgressionData : AnalyticsCorvexEventData {
    using TaskType = vn::analytics::event::TaskType;
    using Timeline = vn::analytics::event::GameTaskTimeline;

    AnalyticsCorvexEventProgressionData(TaskType taskType, Timeline timeline, const auto&... facts)
        : AnalyticsCorvexEventData(facts...) {
        GetDataDict()["eventProgression.taskType"] = taskType;
        GetDataDict()["eventProgression.timeline"] = timeline;
    }
    TaskType GetTaskType() const { return GetValueOrDefault<TaskType>("eventProgression.taskType"); }
    Timeline GetTimeline() const { return GetValueOrDefault<Timeline>("eventProgression.timeline"); }
};

// As it was configured when it began.
struct AnalyticsCorvexEventConfigurationData : AnalyticsCorvexEventData {
    KEYED(std::int64_t, StartTimestamp, "offer.startTimestamp")
    KEYED(std::int64_t, EndTimestamp, "offer.endTimestamp")
    KEYED(bool, UseLocalTime, "offer.useLocalTime")
    KEYED(std::int64_t, Duration, "offer.duration")

    AnalyticsCorvexEventConfigurationData(const auto& event, auto& setting, const auto& placement, const std::string& reason)
        : AnalyticsCorvexEventData(event, setting, placement, reason) {
        SetStartTimestamp(setting.GetStartedTimestamp().GetValue())
            .SetEndTimestamp(setting.GetEndTimestamp(event, false))
            .SetUseLocalTime(event.useLocalTime)
            .SetDuration(event.end.durationInMs);
        AddSection(*this, event.cooldown, "event.cooldown");
        AddSection(*this, event.start, "event.start");
        AddSection(*this, event.end, "event.end");
        AddSection(*this, event.placement, "event.placement");
    }
};

// An offer, or a micro event: "offer.id", "microEvent.id".
struct AnalyticsTriggerConfigurableData : PrefixedAnalyticsData {
    AnalyticsTriggerConfigurableData(const auto& item, const auto& setting, const auto& shownReason)
        : PrefixedAnalyticsData(GetPrefix(item)) {
        Set("impressionId", setting.GetImpressionId().GetValue());
        Set("id", item.numericId);
        Set("variantId", item.variantId);
        Set("name", item.id);
        if (const auto reason = GetMemberName(shownReason)) Set("shownReason", *reason);
    }

    static std::string GetPrefix(const auto& item) { return requires { item.microEventGroups; } ? "microEvent" : "offer"; }
};

struct AnalyticsTriggerConfigurationData : AnalyticsTriggerConfigurableData {
    AnalyticsTriggerConfigurationData(const auto& item, auto& setting, const auto& placement, int activationCount)
        : AnalyticsTriggerConfigurableData(item, setting, placement) {
        const std::string prefix = GetPrefix(item);
        Set("startDate", setting.GetStartedTimestamp().GetValue());
        Set("endDate", setting.GetEndTimestamp(item));
        Set("duration", item.end.durationInMs);
        Set("popup.cooldown", item.placement.popup.cooldown.seconds);
        Set("activationCount", activationCount);
        AddSection(*this, item.cooldown, prefix + ".cooldown");
        AddSection(*this, item.triggers, prefix + ".conditions");
        AddSection(*this, item.placement, prefix + ".placement");
        int number = 0;
        for (const std::string& group : GetGroups(item)) Set(fmt::format("group.[{}].name", number++), group);
    }

private:
    static const auto& GetGroups(const auto& item) {
        if constexpr (requires { item.microEventGroups; }) {
            return item.microEventGroups;
        } else {
            return item.offerGroups;
        }
    }
};

struct AnalyticsTriggerConfigurableEndData : AnalyticsTriggerConfigurableData {
    AnalyticsTriggerConfigurableEndData(const auto& item, const auto& setting, const auto& shownReason, const auto& endReason)
        : AnalyticsTriggerConfigurableData(item, setting, shownReason) {
        Set("endReason", Engine::ToName(endReason));
    }
};

// How far a micro event's goal has come.
struct AnalyticsMicroEventData : AnalyticsTriggerConfigurableData {
    AnalyticsMicroEventData(const auto& item, auto& setting, const auto& shownReason)
        : AnalyticsTriggerConfigurableData(item, setting, shownReason) {
        if (!item.goal) return;
        Set("goal", GetMemberName(item.goal->goal).value_or(""));
        Set("goalTarget", setting.GetTarget());
        Set("goalCurrent", setting.GetProgressToTarget());
        Set("goalSeen", setting.GetLastSeenProgress().GetValue());
        Set("goalClaimed", setting.GetRewardClaimed());
        const int repeats = item.goal->repeatCount;
        if (repeats >= 1) Set("goalRepeat", repeats - setting.GetRepeatCount());
        if (repeats == -1) Set("goalRepeat", -1);
    }
};

struct AnalyticsOfferPurchasedData : AnalyticsTriggerConfigurableData {
    using AnalyticsTriggerConfigurableData::AnalyticsTriggerConfigurableData;
};

// One of the bundles with which an offer began. Places count from 1.
struct AnalyticsOfferBundleConfigurationData : AnalyticsTriggerConfigurableData {
    AnalyticsOfferBundleConfigurationData(const auto& offer, const auto& setting, const auto& stocked, int place,
                                          const auto& placement)
        : AnalyticsTriggerConfigurableData(offer, setting, placement) {
        if (offer.type) Set("type", Engine::ToName(*offer.type));
        Set("bundle.id", stocked.bundle.id);
        Set("bundle.goldValue", stocked.bundle.GetGoldValue(setting.GetGoldFactor()));
        const bool isLadder = offer.type && Engine::ToName(*offer.type).ends_with("Ladder");
        if (isLadder) {
            Set("bundle.ladder.tier", place);
            Set("bundle.ladder.key", 1);   // none was bought yet
        } else {
            Set("bundle.ladder.tierOffset", stocked.tierOffset);
        }
        Set("bundle.content", Engine::ToJson(stocked.bundle, Engine::JsonFields::WithoutDefaults).dump());
    }
};

}  // namespace Corvex::AnalyticsDataDispatching
