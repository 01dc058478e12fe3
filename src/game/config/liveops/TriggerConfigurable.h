#pragma once

#include <optional>
#include <string>
#include <vector>

#include "game/config/liveops/CorvexConfigurable.h"

namespace Corvex {

struct TriggerConditionData : StartConditionData {
    struct OutOfGoldOnBuyAttemptData {
        std::optional<bool> onAnything;
    };
    struct ProgressTriggerData {
        std::optional<bool> onClosedGate1Reached, onClosedGate2Reached, onClosedGate3Reached;
        std::optional<bool> onLastClosedGateReached, onClosedGateReached;
    };

    std::optional<bool> onMenu;
    std::optional<bool> onLevelStart;
    ShopTriggerData shop;
    OutOfGoldOnBuyAttemptData outOfGold;
    ProgressTriggerData progress;

    FIELDS_AFTER(StartConditionData, onMenu, onLevelStart, shop, outOfGold, progress)
};

// An offer or a micro event: what moments in the shop and on the map bring up.
class TriggerConfigurable : public CorvexConfigurable {
public:
    std::optional<TriggerConditionData> triggers;
    std::vector<std::string> experimentTag;
    int variantId = 0;   // of those with the same number

    // Under which its state is saved: "1042-2".
    static const std::string& GetKey(int numericId, int variantId);
    const std::string& GetKey() const { return GetKey(numericId, variantId); }

    const StartConditionData* GetTriggers() const override { return triggers ? &*triggers : nullptr; }
    virtual bool IsValid() const = 0;   // whether all that it names is there
    virtual bool IsImmediate() const { return false; }

    FIELDS_AFTER(CorvexConfigurable, triggers, experimentTag, variantId)
};

}  // namespace Corvex
