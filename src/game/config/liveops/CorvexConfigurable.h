#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/Record.h"
#include "game/config/segmentation/Segmentable.h"

namespace Corvex {

// The occasion on which an item is activated or shown.
enum class Placements {
    None, MenuButton, MenuOnetime, Foreground, OpenShop, CloseShopNoBuy, CloseShopBuy, DebugMenu, LevelStart,
    LastUnclaimedGateReached, UnclaimedGateReached
};

enum class LevelEndgameState { Won, Lost, Abort };

struct ShopTriggerData {
    std::optional<bool> open, closeShopNoBuy, closeShopBuy;
};

// Which players can get an item, and on which occasions it appears.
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

// Base of all records in the calendar: timed events, offers, micro events and automatic popups. A record defines when the
// item runs, and on which occasions its popup opens again. The player's own state is saved in a ConfigurableSetting.
// Timestamps are Unix milliseconds.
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
        std::optional<std::int64_t> durationInMs;   // counted from the moment when the item starts for the player
    };
    struct CooldownData {
        std::optional<bool> onlyOnce;
        std::optional<bool> onlyOncePerSubId;
        std::vector<int> seconds;                   // cooldown after each run; the last value is used for all later runs
        std::optional<int> startCooldownSeconds;    // delay before the first run, counted from the first attempt to start the item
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
    bool useLocalTime = false;   // timestamps are in the device's time zone; cron schedules are always in UTC
    std::optional<CooldownData> cooldown;
    PlacementData placement;
    int reminderCooldown = 0;    // in minutes
    bool clampByEndDate = false;

    virtual const StartConditionData* GetTriggers() const = 0;
    virtual std::string GetConfigurableType() const { return id; }

    // Returns the start and end of a run that started at `startedTimestamp` for the player. If `startedTimestamp` is empty,
    // returns the start and end of the current or next run in the calendar.
    Timestamps GetTimestamps(std::optional<std::int64_t> startedTimestamp) const;
    std::int64_t GetStartTimestamp() const { return GetTimestamps({}).start; }
    std::int64_t GetEndTimestamp() const { return GetTimestamps({}).end; }
    bool IsInsideDateRange() const;

    std::string GetSubId() const;   // identifies the current run: "spring_2024030110"
    std::optional<int> GetCooldownSeconds(int index) const;   // index 0: after the first run; empty if there is no cooldown
    std::chrono::seconds GetLongestCooldown() const;
    bool IsValidPlacement(Placements placement) const;

    FIELDS_AFTER(Segmentable, id, numericId, subId, start, end, useLocalTime, cooldown, placement, reminderCooldown,
                 clampByEndDate)
};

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
