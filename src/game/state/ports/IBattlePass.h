#pragma once

#include <string>

namespace Corvex {

// What the player's state asks the battle pass.
class IBattlePass {
public:
    virtual ~IBattlePass() = default;
    virtual int GetCurrentLevel() const = 0;
    virtual bool EnableGoldenPass(const std::string& purchasedId) = 0;   // no: there is no pass that lacks it
};

}  // namespace Corvex
