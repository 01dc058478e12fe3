#pragma once

namespace Corvex::Zuzivaz {

// What the inbox knows about the lives from other players that are waiting there.
class IUnclaimedLives {
public:
    virtual ~IUnclaimedLives() = default;
    virtual int CountUnclaimedLives() const = 0;
    virtual bool CanMakeHeartDonationRequests() const = 0;   // false if too many are waiting; the player can't ask for more then
};

}  // namespace Corvex::Zuzivaz
