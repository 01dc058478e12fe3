#pragma once

#include <functional>

#include "engine/core/Event.h"
#include "engine/scene/Component.h"
#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/words/PopupShopReason.h"

namespace Corvex {

struct Bundle;
struct GoldOffer;

// Sells bundles for the player's gold.
class VirtualGoodsHandler : public Engine::Component {
public:
    enum class ConsumeVirtualGoodResponseType { Successful, InsufficentQuantity };

    ConsumeVirtualGoodResponseType BuyBundle(const GoldOffer& offer, AnalyticsDataDispatching::ItemReceivedReason reason,
                                             int watermarksInLevel = 0);

    // For buttons: who can't pay sees his gold shake, and then the shop. What comes after it runs when that closes.
    bool BuyOrShowShop(const GoldOffer& offer, AnalyticsDataDispatching::ItemReceivedReason reason, PopupShopReason shopReason,
                       int watermarksInLevel = 0, std::function<void()> afterShop = {});

    Engine::Event<const Bundle&> purchaseSucceeded;
};

}  // namespace Corvex
