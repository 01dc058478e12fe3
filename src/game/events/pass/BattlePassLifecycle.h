#pragma once

#include <memory>
#include <optional>

#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex {

class BattlePassManager;
struct Bundle;

// Starts and ends the city pass while the player is on the map. Rewards that the player hasn't claimed are granted in the same
// save that ends the city pass, and popups show them afterwards. A city pass also ends if it disappears from the calendar.
class BattlePassLifecycle {
public:
    using CommandEnumerator = CommandLibrary::CommandEnumerator;

    explicit BattlePassLifecycle(BattlePassManager& manager) : manager(manager) {}

    CommandEnumerator Check();   // starts or ends the city pass, or reminds the player that it ends soon
    CommandEnumerator StartUnannounced();   // starts the next city pass, which Check() announces later
    void Update();               // call this each frame; the city pass can end while the player looks at it, or during a level

private:
    CommandEnumerator StartNextPass();
    CommandEnumerator ShowNewPass();
    CommandEnumerator ShowTutorial();
    bool IsTutorialDue() const;
    bool ShouldRemindOfTicket() const;
    CommandEnumerator RemindOfTicket();

    void CloseEndedPassPage();   // closes the page of the city pass, even if it lies below other popups

    CommandEnumerator ShowPassEnd();
    std::optional<Bundle> EndPass();   // ends the city pass, and returns the rewards that the player hadn't claimed

    BattlePassManager& manager;
    bool wasTicketReminderShown = false;
    double nextCheckTime = 0;
};

}  // namespace Corvex
