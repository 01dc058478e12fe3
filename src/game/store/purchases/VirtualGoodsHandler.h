#pragma once

#include <functional>

#include "engine/core/Event.h"
#include "engine/scene/Component.h"
#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/store/purchases/GoldOffer.h"
#include "game/words/PopupShopReason.h"

namespace Corvex {

struct Bundle;

// Sells bundles for gold.
class VirtualGoodsHandler : public Engine::Component {
public:
    // `Accidental` means that the player had no time to notice the price before they tapped. The caller should ignore the tap.
    enum class ConsumeVirtualGoodResponseType { Successful, InsufficentQuantity, Accidental };

    ConsumeVirtualGoodResponseType BuyBundle(const GoldOffer& offer, AnalyticsDataDispatching::ItemReceivedReason reason,
                                             int watermarksInLevel = 0);

    // Sells the bundle and returns true. If the player doesn't have enough gold, the gold counter shakes, the shop opens, and the
    // function returns false. In that case, `afterShop` is called when the shop has closed. Also returns false after an accidental
    // tap, but does nothing then.
    bool BuyOrShowShop(const GoldOffer& offer, AnalyticsDataDispatching::ItemReceivedReason reason, PopupShopReason shopReason,
                       std::function<void()> afterShop = {}, int watermarksInLevel = 0);

    Engine::Event<const Bundle&> purchaseSucceeded;

protected:
    void OnUpdate() override { PurchaseGuard::Update(); }
};

}  // namespace Corvex
