#pragma once

#include "game/accounts/popups/PopupDeleteAccount.h"

namespace Corvex {

// Deletes the player's account: he is asked three times, signs in once more to prove that it is his, tells the support desk,
// and then this device forgets him. Whatever fails on the way ends it, and nothing is forgotten.
class AccountDeletion {
public:
    static void Ask();
    static Zuzivaz::DeleteAccountData GetSteps();      // the last one begins it
    static Zuzivaz::DeleteAccountData GetFarewell();   // from which only a new start leads on
};

}  // namespace Corvex
