#pragma once

namespace Corvex {

// Some systems ask by themselves whether an app may track the player. This one doesn't; who has allowed it on another
// device is thanked here, too, once.
class ATTHelper {
public:
    static constexpr bool SupportsATT() { return false; }
    static void CheckRewardCollection();
};

}  // namespace Corvex
