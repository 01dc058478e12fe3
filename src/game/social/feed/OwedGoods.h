#pragma once

#include <string>

#include "engine/core/Json.h"
#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/backend/ErrorCodes.h"
#include "game/config/records/Bundle.h"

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

    void Refuse(const Engine::Json& error) const;   // there is nothing to have any more

private:
    std::string deed;
    bool wasOwed;
};

}  // namespace Corvex::Zuzivaz
