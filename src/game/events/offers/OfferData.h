#pragma once

#include <functional>
#include <memory>

#include "engine/scene/SceneObject.h"
#include "game/config/liveops/CorvexOffer.h"
#include "game/popups/framework/PopupData.h"
#include "game/state/liveops/OffersSetting.h"
#include "game/words/GoodType.h"

namespace Corvex::Zuzivaz {

struct PurchaseBasePopupData : PopupDataBase {
    bool closeOnPurchase = false;   // never read: each popup decides for itself when to close
};

// What a popup needs to show an offer.
struct OfferData : PurchaseBasePopupData {
    Placements reason = {};   // the occasion on which the popup opens
    std::shared_ptr<const CorvexOffer> offer;
    OfferSetting* offerSetting = nullptr;
    // Called after each purchase. `isOver` is true if the offer is sold out, or can only be bought once. May be null.
    std::function<void(bool isOver)> onBoughtAction;
    Engine::Handle<Engine::SceneObject> customSkinCompositionGO;
};

// For offers to players who have run out of moves in a level.
struct ImmediateOfferData : OfferData {
    std::function<void(bool isBought)> onPurchaseEnded;
    bool hideOfferGroups = false;   // true if another popup shows the bundles
    GoodType specialGoodType = {};
};

}  // namespace Corvex::Zuzivaz
