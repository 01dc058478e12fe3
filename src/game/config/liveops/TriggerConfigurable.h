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

// Base of offers and micro events, which appear on certain occasions in the shop, in levels and on the map.
class TriggerConfigurable : public CorvexConfigurable {
public:
    std::optional<TriggerConditionData> triggers;
    std::vector<std::string> experimentTag;
    int variantId = 0;   // distinguishes items with the same numericId

    // The key under which the player's state is saved: "1042-2".
    static const std::string& GetKey(int numericId, int variantId);
    const std::string& GetKey() const { return GetKey(numericId, variantId); }

    const StartConditionData* GetTriggers() const override { return triggers ? &*triggers : nullptr; }
    virtual bool IsValid() const = 0;   // whether everything that the item refers to exists
    virtual bool IsForOutOfMoves() const { return false; }

    FIELDS_AFTER(CorvexConfigurable, triggers, experimentTag, variantId)
};

}  // namespace Corvex
