#pragma once

#include <functional>

#include "engine/core/Event.h"
#include "engine/scene/Component.h"
#include "game/config/records/Bundle.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex {

class StorePurchase;

// Gifts in won levels add gold to the piggy bank. The player has to pay money to open it and get the gold. If the piggy bank is
// full, they can also watch a video to shake it. Then a few coins fall out, and the rest of the gold is lost.
class PiggyBankManager : public Engine::Component {
public:
    enum class Status { Locked, NotPurchasable, Purchasable, Full };

    Status GetCurrentStatus() const { return status; }
    bool IsUnlocked() const { return status != Status::Locked; }
    bool IsPurchasable() const { return status >= Status::Purchasable; }
    Engine::Event<> statusChange;

    int GetPurchaseGold() const;   // what the player gets for opening the piggy bank now, including the additional gold from a sale
    void Buy(StorePurchase& purchase);

    CommandLibrary::CommandEnumerator ShowPiggyBankSale();   // announces the sale, and opens the piggy bank if the player wants

    bool CanShake() const { return status == Status::Full; }
    void Shake();                  // call this when the player has earned the reward for the video
    void ShowShakenGold(std::function<void()> onClose);

protected:
    void OnStart() override;

private:
    void UpdateStatus();
    static Status FindStatus();

    Status status = Status::Locked;
    Bundle shakenGold;   // gold from shaking the piggy bank, which has been granted, but not shown yet
};

}  // namespace Corvex
