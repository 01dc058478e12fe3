#pragma once

namespace Corvex {

// Deletes the player's account: he is asked three times, signs in once more to prove that it is his, tells the support desk,
// and then this device forgets him. Whatever fails on the way ends it, and nothing is forgotten.
class AccountDeletion {
public:
    static void Ask();
};

}  // namespace Corvex
