#pragma once

#include <string>

#include "engine/core/Event.h"
#include "engine/scene/Component.h"
#include "game/store/purchases/IAPHandler.h"
#include "game/words/GiftType.h"

namespace Corvex {

// Buys for money on behalf of a screen: holds the screen until the store answers, for that bundle alone, and shows what came of
// it. A popup has then done its work, and whoever waits for its end waits for that of the gift.
class StorePurchase : public Engine::Component {
public:
    void BuyIPAProduct(const std::string& bundleId, const IAPHandler::Order& order = {});
    Engine::Event<> succeeded;

protected:
    void OnCreate() override;

private:
    void HandlePurchaseSuccess(const Bundle& bundle);
    void HandlePurchaseFail(const Bundle* bundle);
    void AfterPurchase();   // nobody waits any longer

    std::string awaitedBundle;
    GiftType giftType = GiftType::IAP;   // that shows it
};

}  // namespace Corvex
