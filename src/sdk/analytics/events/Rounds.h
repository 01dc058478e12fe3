#pragma once

#include "sdk/analytics/EventTypes.h"
#include "sdk/analytics/events/AvroTypes.h"
#include "sdk/analytics/events/Common.h"
#include "sdk/analytics/events/PlayerState.h"
#include "sdk/analytics/events/Resources.h"

namespace vn::analytics::event {

enum class ResultType { Win, Lose, Quit, Close, Draw };

struct RoundStart {
    static constexpr int schemaId = 1247;

    EventHeader header;
    UUID roundUUID;
    std::optional<PlayerState> playerState;
};

struct MoveDetail {
    std::int32_t moveNum = 0;
    AvroMap<std::string> customMoveData;
};

// A round is one attempt at a level.
struct RoundEnd {
    static constexpr int schemaId = 1246;

    EventHeader header;
    std::int32_t roundDurationMs = 0;
    std::optional<std::int32_t> appBackgroundedCount;
    std::int32_t attemptAtLevel = 0;
    std::int32_t roundInSession = 0;
    ResultType resultType = {};
    StockPile moves;
    UUID roundUUID;
    UUID preBalanceUUID;
    std::optional<std::int32_t> score;
    std::optional<std::int32_t> starsWon;
    std::optional<std::int32_t> streakRank;
    std::optional<std::string> eventId;
    std::optional<std::string> subEventId;
    std::optional<std::string> levelSeedData;
    std::optional<std::vector<MoveDetail>> moveByMoveData;
    std::optional<bool> hasWonPreviously;
    std::optional<PlayerState> playerState;
};

}  // namespace vn::analytics::event
