#pragma once

#include "game/analytics/records/AnalyticsData.h"

namespace Corvex::AnalyticsDataDispatching {

// Facts about the player that go with every event. What failed to be gathered says so itself.
class AnalyticsCoreData : public AnalyticsData {
public:
    virtual std::string GetCoreString() const = 0;   // what its keys begin with

    KEYED(bool, FailedToFill, GetCoreString() + ".failedToFill")
    KEYED(std::string, ExceptionMessage, GetCoreString() + ".exceptionMessage")
};

// Still to be filled.
class AnalyticsPlayerInventoryData : public AnalyticsCoreData {
public:
    std::string GetCoreString() const override { return "player.inventory"; }
};

class AnalyticsPlayerProgressData : public AnalyticsCoreData {
public:
    std::string GetCoreString() const override { return "player.progress"; }
};

class AnalyticsPlayerOtherData : public AnalyticsCoreData {
public:
    std::string GetCoreString() const override { return "player.other"; }
};

struct PlayerSnapshots {
    AnalyticsPlayerInventoryData inventoryData;
    AnalyticsPlayerProgressData progressData;
    AnalyticsPlayerOtherData otherData;
};

}  // namespace Corvex::AnalyticsDataDispatching
