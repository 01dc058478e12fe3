#pragma once

#include "sdk/analytics/EventTypes.h"
#include "sdk/analytics/events/AvroTypes.h"

namespace vn::analytics::event {

enum class ResourceClass { HardCurrency, SoftCurrency, Consumable, Durable };
enum class ResourceUsageType { Immediate, Deferrable };

struct Resource {
    std::string resourceId;
    ResourceClass resourceClass = {};
    ResourceUsageType usage = {};
    std::optional<std::vector<std::string>> resourceMetadata;
};

struct ResourceBalance {
    Resource resource;
    std::int32_t balance = 0;
};

struct ResourceQuantity {
    Resource resource;
    std::int32_t quantity = 0;
};

// How an action has changed the balance of one resource.
struct BalanceChange {
    Resource resource;
    std::int32_t debits = 0;
    std::int32_t credits = 0;
    std::int32_t finalBalance = 0;
};

// Everything that the player owns at one moment.
struct GameBalances {
    UUID balanceUUID;
    std::vector<ResourceBalance> allBalances;
};

// How the player's stock of something, for example moves, has changed in a round.
struct StockPile {
    std::int32_t initial = 0;
    std::int32_t used = 0;
    std::int32_t gained = 0;
    std::int32_t remaining = 0;
};

struct UserGift {
    ResourceQuantity resourceQuantity;
    std::optional<Identifier> userId;
};

}  // namespace vn::analytics::event
