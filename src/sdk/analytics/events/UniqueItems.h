#pragma once

#include "sdk/analytics/EventTypes.h"
#include "sdk/analytics/events/AvroTypes.h"
#include "sdk/analytics/events/Common.h"
#include "sdk/analytics/events/PlayerState.h"

namespace vn::analytics::event {

enum class NpcChangeType { Unchanged, Created, Updated, Deleted };
enum class UniquePlayerItemChangeType { Unchanged, Create, Update, Delete };
enum class UpiGameplayOutcomeType { Win, Lose, Draw, Quit, Close };
enum class UpiPvpOutcome { Win, Lose, Draw, Quit, Interrupted };

struct UniquePlayerItemResource {
    std::string resourceType;
    std::optional<std::string> resourceSubtype;
    std::int32_t balance = 0;
};

// The state of an item that exists only once.
struct UniquePlayerItem {
    UUID upiUUID;
    std::optional<std::string> upiType;
    std::optional<std::string> upiSubtype;
    std::optional<std::int32_t> level;
    std::optional<std::vector<UniquePlayerItemResource>> resources;
    std::optional<AvroMap<std::int32_t>> stats;
    std::optional<AvroMap<std::string>> properties;
};

struct UniquePlayerItemUsage {
    UUID upiUUID;
    UniquePlayerItemChangeType changeType = {};
    std::optional<UniquePlayerItem> initialState;
    std::optional<UniquePlayerItem> newState;
};

struct UpiGameplayEpisode {
    static constexpr int schemaId = 1252;

    EventHeader header;
    std::vector<UniquePlayerItemUsage> usedUniquePlayerItems;
    std::optional<std::int32_t> durationMs;
    std::optional<UpiGameplayOutcomeType> outcome;
    std::optional<UUID> itemActionUUID;
    std::optional<PlayerState> playerState;
};

struct UpiInventory {
    static constexpr int schemaId = 1253;

    EventHeader header;
    std::vector<UniquePlayerItem> inventory;
};

struct UpiManage {
    static constexpr int schemaId = 1254;

    EventHeader header;
    std::vector<UniquePlayerItemUsage> involvedUniquePlayerItems;
    std::optional<UUID> itemActionUUID;
    std::optional<PlayerState> playerState;
};

struct Npc {
    std::string npcType;
    std::optional<std::string> npcSubType;
    std::optional<std::int32_t> npcLevel;
    std::optional<std::vector<UniquePlayerItemResource>> npcResources;
    std::optional<AvroMap<std::int32_t>> npcStats;
    std::optional<AvroMap<std::string>> npcProperties;
};

struct NpcUsage {
    NpcChangeType npcChangeType = {};
    std::optional<Npc> initialState;
    std::optional<Npc> newState;
};

// One of the players in a match.
struct UpiPvpPlayer {
    static constexpr int schemaId = 1255;

    EventHeader header;
    std::int64_t requestEpochMs = 0;
    std::optional<UUID> UpiPvpMatchUUID;
    std::optional<UpiPvpOutcome> outcome;
    std::vector<UniquePlayerItemUsage> usedUniquePlayerItems;
    std::optional<std::vector<NpcUsage>> usedNpcs;
    std::optional<AvroMap<std::int32_t>> gameplayStats;
    std::optional<UUID> itemActionUUID;
    std::optional<PlayerState> playerState;
};

}  // namespace vn::analytics::event
