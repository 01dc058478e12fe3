#pragma once

namespace Corvex::Zuzivaz {

// Whether there is room for more hearts from the club: the inbox above knows what waits there.
class IHeartRequests {
public:
    virtual ~IHeartRequests() = default;
    virtual bool CanMakeHeartDonationRequests() const = 0;
};

}  // namespace Corvex::Zuzivaz
