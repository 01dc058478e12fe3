#pragma once

#include <functional>

#include "engine/core/Event.h"
#include "engine/scene/Component.h"
#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/words/PopupShopReason.h"

namespace Corvex {

struct Bundle;
struct GoldOffer;

// Sells bundles for gold.
class VirtualGoodsHandler : public Engine::Component {
public:
    enum class ConsumeVirtualGoodResponseType { Successful, InsufficentQuantity };

    ConsumeVirtualGoodResponseType BuyBundle(const GoldOffer& offer, AnalyticsDataDispatching::ItemReceivedReason reason,
                                             int watermarksInLevel = 0);

    // Sells the bundle and returns true. If the player doesn't have enough gold, the gold counter shakes, the shop opens, and the
    // function returns false. In that case, `afterShop` is called when the shop has closed.
    bool BuyOrShowShop(const GoldOffer& offer, AnalyticsDataDispatching::ItemReceivedReason reason, PopupShopReason shopReason,
                       std::function<void()> afterShop = {}, int watermarksInLevel = 0);

    Engine::Event<const Bundle&> purchaseSucceeded;
};

}  // namespace Corvex
