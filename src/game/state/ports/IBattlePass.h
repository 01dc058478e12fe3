#pragma once

#include <string>

namespace Corvex {

// Gives the player's state access to the battle pass.
class IBattlePass {
public:
    virtual ~IBattlePass() = default;
    virtual int GetCurrentLevel() const = 0;
    virtual bool EnableGoldenPass(const std::string& purchasedId) = 0;   // false if no pass is active, or it is already golden
};

}  // namespace Corvex
