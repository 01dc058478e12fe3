#pragma once

#include <functional>

#include "engine/core/Event.h"
#include "engine/scene/Component.h"
#include "game/config/records/Bundle.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex {

class StorePurchase;

// Gifts of won levels put gold into the piggy bank, which the player has once he breaks it for money. A full one can also be
// shaken for a video: a few coins fall out, and the rest is gone.
class PiggyBankManager : public Engine::Component {
public:
    enum class Status { Locked, NotPurchasable, Purchasable, Full };

    Status GetCurrentStatus() const { return status; }
    bool IsUnlocked() const { return status != Status::Locked; }
    bool IsPurchasable() const { return status >= Status::Purchasable; }
    Engine::Event<> statusChange;

    int GetPurchaseGold() const;              // what breaking it brings now, a sale's extra gold included
    void Buy(StorePurchase& purchase);

    CommandLibrary::CommandEnumerator ShowPiggyBankSalePU();   // and the bank, if the player wants to see it

    bool CanShake() const;
    void Shake();                             // once the video is earned
    void ShowShakenGold(std::function<void()> onClose);

protected:
    void OnStart() override;

private:
    void UpdateStatus();
    static Status FindStatus();

    Status status = Status::Locked;
    Bundle shaken;                            // out, and still to be shown
};

}  // namespace Corvex
