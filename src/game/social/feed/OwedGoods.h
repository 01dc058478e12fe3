#pragma once

#include <string>

#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/config/records/Bundle.h"

namespace Corvex {
class ComposedErrorCode;
}

namespace Corvex::Zuzivaz {

// Makes sure that the player gets the goods for an action on the server exactly once. They are granted when the server
// responds. If the response is lost, the player can repeat the action, even after a restart, and even if the server has
// already recorded it.
class OwedGoods {
public:
    explicit OwedGoods(std::string actionId);   // create this before sending the request

    static bool IsOwed(const std::string& actionId);

    void Grant(AnalyticsDataDispatching::ItemReceivedReason reason, Bundle goods,
               AnalyticsDataDispatching::ItemAction action = AnalyticsDataDispatching::ItemAction::Bonus) const;
    void GrantGold(AnalyticsDataDispatching::ItemReceivedReason reason, int gold) const;

    // Call this if the request has failed. If the server has refused it, the player won't get the goods.
    void CancelIfRefused(const ComposedErrorCode& failure) const;

private:
    std::string actionId;
    bool wasOwed;
};

}  // namespace Corvex::Zuzivaz
