#pragma once

#include "sdk/analytics/EventTypes.h"
#include "sdk/analytics/events/AvroTypes.h"

namespace vn::analytics::event {

enum class Market { Apple, Google, Samsung, Facebook, Amazon, Mint, Flexion, GooglePC };
enum class AppBuild { ProductionBuildOnly, DevelopmentBuildOnly, TestBuildOnly };

struct Game {
    std::string gameName;
    Market market = {};
};

// The first fields of nearly all events. AnalyticsService fills them in.
struct EventHeader {
    UUID eventUUID;
    Game game;
    std::optional<Identifier> deviceId;
    std::optional<Identifier> userId;
    std::optional<AvroMap<std::string>> customData;
    std::optional<std::string> appVersion;
    std::optional<UUID> optimizationEvaluationUUID;
    std::optional<std::string> configFingerprint;
    std::int64_t clientEpochMs = 0;
    UUID sessionUUID;
    std::optional<AppBuild> appBuild;
};

}  // namespace vn::analytics::event
