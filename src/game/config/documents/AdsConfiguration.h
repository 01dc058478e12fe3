#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "game/config/documents/BaseConfiguration.h"
#include "game/config/records/AdsRecords.h"

namespace Corvex {

extern template class BaseConfiguration<AdsConfigurationWrapper>;

// The available ads, and where they can be shown. Without a document, there are no ads.
class AdsConfiguration : public BaseConfiguration<AdsConfigurationWrapper> {
public:
    AdsConfiguration() : BaseConfiguration("AdsConfiguration") {}
    void LoadBaseConfig();   // loads the document that is included in the game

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

    // Settings for the Amazon ad network, which is only used if an experiment enables it.
    static bool EnableAmazonTesting();
    static std::string GetAmazonAppId();
    static std::string GetAmazonAdUUID(AdType placementType);
};

}  // namespace Corvex
