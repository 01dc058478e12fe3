#pragma once

#include "sdk/analytics/EventTypes.h"
#include "sdk/analytics/events/AvroTypes.h"
#include "sdk/analytics/events/Common.h"
#include "sdk/analytics/events/PlayerState.h"

namespace vn::analytics::event {

enum class AppAdTimeline { LoadStart, LoadEnd, Shown, Clicked };
enum class AdPlacement { PreGameBooster, OutOfLives, OutOfMoves, ExtraSpin, Interstitial, Other };

struct AdImpression {
    static constexpr int schemaId = 1205;

    EventHeader header;
    std::string adType;
    std::string campaignId;
    Game promotedGame;
};

struct AdClick {
    static constexpr int schemaId = 1204;

    EventHeader header;
    std::string adType;
    std::string campaignId;
    std::optional<Game> promotedGame;
};

struct AppAd {
    static constexpr int schemaId = 1209;

    EventHeader header;
    std::optional<AppAdTimeline> timeline;
    std::optional<PlayerState> playerState;
    std::optional<UUID> gameBonusEventUUID;
    std::optional<AdPlacement> placement;
    std::optional<std::string> customPlacement;
    std::optional<std::string> adNetwork;
    std::optional<std::string> adProvider;
};

}  // namespace vn::analytics::event
