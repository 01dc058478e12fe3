#pragma once

#include <optional>
#include <string>
#include <vector>

#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/config/records/Bundle.h"
#include "game/foundation/settings/JsonSetting.h"
#include "game/words/GiftType.h"

namespace Corvex {

// Gifts that nobody could show when he had earned them: their event was over before he came back, or the configuration lacked
// them for a while. The map opens their boxes once he is there.
class LateGifts : public Setting<> {
public:
    struct Gift {
        Bundle goods;
        GiftType type;
    };
    struct Debt {
        std::string bundleId;
        GiftType type = GiftType::SimpleBox;
        AnalyticsDataDispatching::ItemReceivedReason reason = {};
        AnalyticsDataDispatching::ItemReceivedReasonGroup group = {};

        FIELDS(bundleId, type, reason, group)
    };

    LateGifts();

    void Add(const Bundle& granted, GiftType type);   // he has it already
    void Owe(const Debt& debt);                       // he gets it as soon as the configuration has it again
    std::optional<Gift> TakeNext();

    void Reset() override;

private:
    void PayDebts();

    std::vector<Gift> gifts;   // only for as long as the game runs
    JsonSetting<std::vector<Debt>> debts{"debts", {}};
};
extern template class JsonSetting<std::vector<LateGifts::Debt>>;

}  // namespace Corvex
