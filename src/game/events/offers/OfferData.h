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
    bool closeOnPurchase = false;   // no popup asks: each knows when it has nothing more to sell
};

// The offer that a popup shows, and what its manager wants to hear of it.
struct OfferData : PurchaseBasePopupData {
    Placements reason = {};                               // where the popup is shown from
    std::shared_ptr<const CorvexOffer> offer;
    OfferSetting* offerSetting = nullptr;
    std::function<void(bool isSoldOut)> onBoughtAction;   // may be none
    Engine::Handle<Engine::SceneObject> customSkinCompositionGO;
};

// One that waits out of view until a level needs it.
struct ImmediateOfferData : OfferData {
    std::function<void(bool isBought)> onConsumed;
    bool hideOfferGroups = false;                         // the level shows them in a popup of its own
    GoodType specialGoodType = {};
};

}  // namespace Corvex::Zuzivaz
