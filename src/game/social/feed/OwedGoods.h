#pragma once

#include <string>

#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/config/records/Bundle.h"

namespace Corvex {
class ComposedErrorCode;
}

namespace Corvex::Zuzivaz {

// Goods for something that the player does at the backend: he gets them with its answer, and once. Should that be lost, he
// can do it again, also after a restart, though the club already counts it as done.
class OwedGoods {
public:
    explicit OwedGoods(std::string deed);   // about to be done

    static bool IsOwed(const std::string& deed);

    void Grant(AnalyticsDataDispatching::ItemReceivedReason reason, Bundle goods,
               AnalyticsDataDispatching::ItemAction action = AnalyticsDataDispatching::ItemAction::Bonus) const;
    void GrantGold(AnalyticsDataDispatching::ItemReceivedReason reason, int gold) const;

    void Refuse(const ComposedErrorCode& failure) const;   // there may be nothing to have any more

private:
    std::string deed;
    bool wasOwed;
};

}  // namespace Corvex::Zuzivaz
