#pragma once

#include "sdk/analytics/EventTypes.h"
#include "sdk/analytics/events/AvroTypes.h"
#include "sdk/analytics/events/Common.h"

namespace vn::analytics::event {

struct PvpJoinGroup {
    static constexpr int schemaId = 1242;

    EventHeader header;
    std::string pvpUserId;
    std::string eventId;
    std::string groupId;
    std::optional<std::string> bandId;
    std::optional<std::int32_t> initialVal;
    std::optional<std::int32_t> joinPosition;
    std::optional<std::vector<std::string>> opponentIds;
};

struct PvpUpdateScore {
    static constexpr int schemaId = 1245;

    EventHeader header;
    std::string pvpUserId;
    std::string eventId;
    std::string groupId;
    std::optional<std::string> bandId;
    std::int32_t previousVal = 0;
    std::int32_t newVal = 0;
    std::int32_t score = 0;
};

struct PvpFinalResult {
    static constexpr int schemaId = 1241;

    EventHeader header;
    std::string pvpUserId;
    std::string eventId;
    std::string groupId;
    std::optional<std::string> bandId;
    std::int32_t initialVal = 0;
    std::int32_t score = 0;
    std::int32_t position = 0;
    std::optional<std::int32_t> groupPosition;
};

struct PvpReward {
    static constexpr int schemaId = 1244;

    EventHeader header;
    std::string pvpUserId;
    std::string eventId;
    std::string groupId;
    std::optional<std::string> bandId;
    std::string rewardType;
    std::string rewardLocation;
    std::string itemId;
    std::int32_t amount = 0;
    std::int32_t score = 0;
    std::optional<std::int32_t> position;
};

struct PvpMigrate {
    static constexpr int schemaId = 1243;

    EventHeader header;
    std::string eventId;
    std::string groupId;
    std::optional<std::string> bandId;
    std::string oldUserId;
    std::string newUserId;
    std::int32_t score = 0;
    std::int32_t oldCurrentVal = 0;
    std::int32_t newCurrentVal = 0;
};

}  // namespace vn::analytics::event
