#pragma once

namespace Corvex {

// Keeps the player logged in at the maker's services, as the guest of this device. He sees nothing of it.
class AuthHelper {
public:
    static void Initialize();
};

}  // namespace Corvex
