#pragma once

#include <functional>
#include <string>

#include "engine/core/Event.h"
#include "engine/scene/Component.h"
#include "game/foundation/commands/Holders.h"
#include "game/store/purchases/IAPHandler.h"

namespace Corvex {

// Buys a bundle for money on behalf of a screen. Blocks the screen until the store has answered, and then shows the result.
//
// After a successful purchase, `follow` is called. If it is null, the popup that contains this component closes, and the player
// sees a gift with the goods. The popup's onClose is then called after the gift.
class StorePurchase : public Engine::Component {
public:
    using Follow = std::function<void(const Bundle& bought)>;   // the goods have already been granted

    void BuyProduct(const std::string& bundleId, const IAPHandler::Order& order = {}, Follow follow = {});
    bool IsWaiting() const { return !awaitedBundle.empty(); }
    // Closes the popup that contains this component. Doesn't call the popup's onClose function,
    // but returns it, so that you can call it later.
    std::function<void()> ClosePopupAndTakeOnClose();

    Engine::Event<> succeeded;
    Engine::Event<> answered;   // the purchase has succeeded or failed, or the store didn't answer

protected:
    void OnCreate() override;

private:
    void HandlePurchaseSuccess(const Bundle& bundle);
    void HandlePurchaseFail(const Bundle* bundle);
    void HandleTimeout();
    void StopWaiting();   // unblocks the screen

    std::string awaitedBundle;   // ID of the bundle that the player is buying; empty if there is none
    CommandLibrary::Token spinner;
    Follow followUp;
};

}  // namespace Corvex
