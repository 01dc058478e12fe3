#pragma once

#include "sdk/analytics/EventTypes.h"
#include "sdk/analytics/events/AvroTypes.h"

namespace vn::analytics::event {

enum class ProgressionClass { Main, Side, Event };
enum class ExternalPurchaseService { xsolla, AppCharge };

struct Progress {
    std::string progressId;
    ProgressionClass progressClass = {};
    std::int32_t progress = 0;
};

struct Score {
    std::string scoreId;
    std::int32_t score = 0;
};

// An encoded position. It doesn't reveal where the player is, but its distance to other encoded positions can be compared.
struct GeoDistanceEmbeddedPoint {
    std::string embedderDigestHex;
    std::vector<double> embeddedCoordinates;
};

// The player's place in the game, and their progress.
struct PlayerState {
    std::optional<std::string> location;
    std::optional<std::string> eventId;
    std::optional<std::string> subEventId;
    std::optional<std::int32_t> maxProgress;
    std::optional<std::int32_t> levelId;
    std::optional<std::string> levelVersion;
    std::optional<std::int32_t> currentMove;
    std::optional<UUID> currentRoundUUID;
    std::optional<AvroMap<std::string>> customStates;
    std::optional<std::vector<Progress>> multiProgress;
    std::optional<std::vector<Score>> multiScore;
    std::optional<GeoDistanceEmbeddedPoint> geoDistanceEmbeddedPoint;
};

struct ExternalPurchaseServiceRecord {
    ExternalPurchaseService type = {};
    UUID purchaseUUID;
};

}  // namespace vn::analytics::event
