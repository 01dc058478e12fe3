#pragma once

namespace Corvex::Ads {

// Videos that the player watches for a reward. Loading them is still to come.
class IRewardedAdIntegration {
public:
    virtual ~IRewardedAdIntegration() = default;
    virtual bool AllowShow() const = 0;   // now
    virtual bool IsLoaded() const = 0;
};

}  // namespace Corvex::Ads
