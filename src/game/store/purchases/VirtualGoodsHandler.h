#pragma once

#include <functional>
#include <optional>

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

    struct Terms {
        bool forcePowerUp = false;          // beyond what the player can hold
        bool activeSale = false;            // at the product's discount, if it has one
        std::optional<int> goldPrice;       // instead of the product's
        std::optional<int> watermarksInLevel;
    };
    ConsumeVirtualGoodResponseType BuyBundle(Bundle bundle, AnalyticsDataDispatching::ItemReceivedReason reason,
                                             const Terms& terms);

    // For buttons: who can't pay sees his gold shake, and then the shop. What comes after it runs when that closes.
    bool BuyOrShowShop(const GoldOffer& offer, AnalyticsDataDispatching::ItemReceivedReason reason, PopupShopReason shopReason,
                       int watermarksInLevel = 0, std::function<void()> afterShop = {});

    Engine::Event<const Bundle&> purchaseSucceeded;

private:
    static std::optional<int> GetPrice(const Bundle& bundle, const Terms& terms);   // none: it isn't sold
};

}  // namespace Corvex
