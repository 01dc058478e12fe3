#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "game/config/documents/BaseConfiguration.h"
#include "game/config/records/AdsRecords.h"

namespace Corvex {

extern template class BaseConfiguration<AdsConfigurationWrapper>;

// Which ads there are, and where they may be shown. Without a document there are none.
class AdsConfiguration : public BaseConfiguration<AdsConfigurationWrapper> {
public:
    AdsConfiguration() : BaseConfiguration("AdsConfiguration") {}
    void LoadBaseConfig();   // the one that the game comes with

    bool IsFreeHeartAllowed() const { return configuration && configuration->freeHeartAllowed; }
    bool IsFreeGoldAllowed() const { return configuration && configuration->freeGoldAllowed; }
    bool IsFreeGiftAllowed() const { return configuration && configuration->freeGiftAllowed; }
    std::optional<std::int64_t> GetRestoreAdsTimeStamp() const;

    bool HasAnyRewardedAdId() const { return configuration && configuration->HasAnyAdIds(AdType::RewardedVideo); }
    bool HasAnyInterstitialsAdId() const { return configuration && configuration->HasAnyAdIds(AdType::Interstitial); }
    std::string GetAdUnitID(AdNetworkType networkType) const;
    std::string GetAdId(AdNetworkType networkType, AdType placementType, int flowIndex) const;
    std::vector<std::string> GetAdIds(AdNetworkType networkType, AdType placementType) const;

    std::vector<TestAdGroup> GetTestAdGroups(AdNetworkType networkType) const;
    std::vector<std::string> GetTestDeviceIds() const;

    // Only experiments turn on the second network.
    static bool EnableAmazonTesting();
    static std::string GetAmazonAppId();
    static std::string GetAmazonAdUUID(AdType placementType);
};

}  // namespace Corvex
