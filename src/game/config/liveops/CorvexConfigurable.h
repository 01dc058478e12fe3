#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/Record.h"
#include "game/config/segmentation/Segmentable.h"

namespace Corvex {

// The moment or screen for which an item is activated or shown.
enum class Placements {
    None, MenuButton, MenuOnetime, Foreground, OpenShop, CloseShopNoBuy, CloseShopBuy, DebugMenu, LevelStart,
    LastUnclaimedGateReached, UnclaimedGateReached
};

enum class LevelEndgameState { Won, Lost, Abort };

struct ShopTriggerData {
    std::optional<bool> open, closeShopNoBuy, closeShopBuy;
};

// What must hold before an item shows itself, and the moments that bring it up.
struct StartConditionData {
    struct LevelConditionData {
        std::optional<bool> onLevelWon, onLevelLost, onWatchedInterstitial;
    };

    std::optional<int> reachedLevelNumber;
    std::optional<bool> onlyNonPayers;
    LevelConditionData returnToMenu;
};

struct PlacementData {
    struct CooldownData {
        std::optional<int> seconds;
    };
    struct ReminderData {
        std::optional<bool> foreground;
        ShopTriggerData shop;
        std::optional<bool> onMenuOnce;
    };
    struct PopupData {
        std::string asset;
        CooldownData cooldown;
        ReminderData reminder;
    };

    PopupData popup;
};

// What all live operations have in common: timed events, offers, micro events and automatic popups. It tells when it
// runs, which occurrence this is, and where its popup may be shown again. What a player did with it lies in a
// ConfigurableSetting. All times are Unix milliseconds.
class CorvexConfigurable : public Segmentable {
public:
    static constexpr std::int64_t never = 253402300799999;   // the end of the year 9999

    struct StartData {
        std::optional<std::int64_t> startTimestamp;
        std::string startCron;
    };
    struct EndData {
        std::optional<std::int64_t> endTimestamp;
        std::string endCron;
        std::optional<std::int64_t> durationInMs;   // from when the player got it
    };
    struct CooldownData {
        std::optional<bool> onlyOnce;
        std::optional<bool> onlyOncePerSubId;
        std::vector<int> seconds;                   // after each end; the last one repeats
        std::optional<int> startCooldownSeconds;    // from when it could first show itself
    };
    struct Timestamps {
        std::int64_t start, end;
    };

    virtual ~CorvexConfigurable() = default;

    std::string id;
    int numericId = 0;
    std::string subId;
    StartData start;
    EndData end;
    bool useLocalTime = false;   // fixed times mean the device's clock; cron schedules are in UTC
    std::optional<CooldownData> cooldown;
    PlacementData placement;
    int reminderCooldown = 0;    // in minutes
    bool clampByEndDate = false;

    virtual const StartConditionData* GetTriggers() const = 0;
    virtual std::string GetConfigurableType() const { return id; }

    // With the time when this player's occurrence began, or as the calendar has it.
    Timestamps GetTimestamps(std::optional<std::int64_t> startedTimestamp) const;
    std::int64_t GetStartTimestamp() const { return GetTimestamps({}).start; }
    std::int64_t GetEndTimestamp() const { return GetTimestamps({}).end; }
    bool IsInsideDateRange() const;

    std::string GetSubId() const;   // "spring_2024030110"
    std::optional<int> GetCooldownSeconds(int index) const;   // after that many ends; none if it never waits
    std::chrono::seconds GetLongestCooldown() const;          // of all kinds
    bool IsValidPlacement(Placements placement) const;

    FIELDS_AFTER(Segmentable, id, numericId, subId, start, end, useLocalTime, cooldown, placement, reminderCooldown,
                 clampByEndDate)
};

// An automatic popup.
struct AutoPopupStartConditionData : StartConditionData {
    std::optional<bool> hasClub, hasClubsAccess;

    FIELDS_AFTER(StartConditionData, hasClub, hasClubsAccess)
};

struct AutoPopup : CorvexConfigurable {
    std::optional<AutoPopupStartConditionData> triggers;

    const StartConditionData* GetTriggers() const override { return triggers ? &*triggers : nullptr; }

    FIELDS_AFTER(CorvexConfigurable, triggers)
};

}  // namespace Corvex
