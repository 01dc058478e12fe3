#pragma once

#include <functional>
#include <string>

#include "engine/core/Event.h"
#include "engine/scene/Component.h"
#include "game/foundation/commands/Holders.h"
#include "game/store/purchases/IAPHandler.h"

namespace Corvex {

// Buys for money on behalf of a screen: holds the screen until the store answers, for that bundle alone, and shows what came of
// it. What follows a success is the caller's choice. Where he names nothing, the popup has done its work: it closes, the gift
// opens, and whoever waits for the popup's end waits for that of the gift.
class StorePurchase : public Engine::Component {
public:
    using Follow = std::function<void(const Bundle& bought)>;   // the player has it already

    void BuyIPAProduct(const std::string& bundleId, const IAPHandler::Order& order = {}, Follow follow = {});
    bool IsWaiting() const { return !awaitedBundle.empty(); }
    std::function<void()> ClosePopup();   // that it stands in. Gives who waited for its end: let him wait for what follows

    Engine::Event<> succeeded;
    Engine::Event<> answered;   // bought, refused or given up: the screen is free again

protected:
    void OnCreate() override;

private:
    void HandlePurchaseSuccess(const Bundle& bundle);
    void HandlePurchaseFail(const Bundle* bundle);
    void HandleSilence();
    void AfterPurchase();   // nobody waits any longer

    std::string awaitedBundle;
    CommandLibrary::Token spinner;
    Follow whatFollows;
};

}  // namespace Corvex
