#pragma once

#include "engine/core/Event.h"
#include "engine/scene/Component.h"

namespace Corvex {

class StorePurchase;

// Gifts of won levels put gold into the piggy bank, which the player has once he buys it. With enough in it, the shop sells it.
class PiggyBankManager : public Engine::Component {
public:
    enum class Status { Locked, NotPurchasable, Purchasable, Full };

    Status GetCurrentStatus() const { return status; }
    bool IsPurchasable() const { return status >= Status::Purchasable; }
    Engine::Event<> statusChange;

    void Buy(StorePurchase& purchase);

protected:
    void OnStart() override;

private:
    void UpdateStatus();
    static Status FindStatus();

    Status status = Status::Locked;
};

}  // namespace Corvex
