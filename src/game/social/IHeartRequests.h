#pragma once

namespace Corvex::Zuzivaz {

// Tells whether the player may ask their club for more hearts. The inbox implements this, because it knows how many
// hearts are already waiting there.
class IHeartRequests {
public:
    virtual ~IHeartRequests() = default;
    virtual bool CanMakeHeartDonationRequests() const = 0;
};

}  // namespace Corvex::Zuzivaz
