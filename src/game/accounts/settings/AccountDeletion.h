#pragma once

#include "game/accounts/popups/PopupDeleteAccount.h"

namespace Corvex {

// Deletes the player's account. First the player confirms this in three steps, signs in with Google to prove their
// identity, and confirms it again in the support chat. Then all logins are unlinked, and the device forgets the
// account. If a step fails, the deletion ends, and the device keeps the account.
class AccountDeletion {
public:
    static void Ask();
    static void Resume();   // call this at the start: finishes a confirmed deletion if the game ended before that
    static Zuzivaz::DeleteAccountData GetSteps();      // the last step starts the deletion
    static Zuzivaz::DeleteAccountData GetFarewell();   // the last popup, which can only close the game
};

}  // namespace Corvex
