#include "game/config/documents/AdsConfiguration.h"

#include <algorithm>

#include "game/config/GameConfigBehaviour.h"
#include "game/config/documents/Encryption.h"
#include "game/config/ports/IPlayerFacts.h"

namespace Corvex {

template class BaseConfiguration<AdsConfigurationWrapper>;
namespace {

// Returns true if the player may see ads of this type. Banners and interstitials are only shown from a certain level on. Without
// such a rule for this player, there are no banners, but interstitials from the first level on.
bool CanShow(AdType type) {
    if (type != AdType::Banner && type != AdType::Interstitial) return true;
    auto* document = FindConfiguration();
    const auto* limits = document ? document->GetAdsMinLevelConfiguration() : nullptr;
    if (!limits) return type == AdType::Interstitial;
    const int minLevel = type == AdType::Banner ? limits->showBannerMinLevel : limits->showInterstitialMinLevel;
    return IPlayerFacts::Get().GetMaxEngagedLevel() >= minLevel;
}

}  // namespace

void AdsConfiguration::LoadBaseConfig() {
    if (const auto json = Encryption::GetCheckedJsonData("adsConfiguration")) UpdateContent(json->dump());
}

std::optional<std::int64_t> AdsConfiguration::GetRestoreAdsTimeStamp() const {
    return configuration ? configuration->restoreAdsTimeStamp : std::nullopt;
}

std::string AdsConfiguration::GetAdUnitID(AdNetworkType networkType) const {
    return configuration ? configuration->GetAdUnitID(networkType) : std::string();
}

std::string AdsConfiguration::GetAdId(AdNetworkType networkType, AdType placementType, int flowIndex) const {
    return configuration && CanShow(placementType) ? configuration->GetAdId(networkType, placementType, flowIndex) : std::string();
}

std::vector<std::string> AdsConfiguration::GetAdIds(AdNetworkType networkType, AdType placementType) const {
    if (!configuration || !CanShow(placementType)) return {};
    return configuration->GetAdIds(networkType, placementType);
}

std::vector<TestAdGroup> AdsConfiguration::GetTestAdGroups(AdNetworkType networkType) const {
    auto groups = configuration ? configuration->testAdGroups : std::vector<TestAdGroup>();
    std::erase_if(groups, [=](const TestAdGroup& group) { return group.networkType != networkType; });
    return groups;
}

std::vector<std::string> AdsConfiguration::GetTestDeviceIds() const {
    return configuration ? configuration->testDeviceIds : std::vector<std::string>();
}

bool AdsConfiguration::EnableAmazonTesting() {
    return FindConfigValue(&ConfigurationDelta::enableAmazonTesting, IsTrue()).value_or(false);
}

std::string AdsConfiguration::GetAmazonAppId() { return FindConfigValue(&ConfigurationDelta::amazonAppID_Google); }

// Returns the id with which the Amazon ad network finds an ad. It is empty unless an experiment uses this network.
std::string AdsConfiguration::GetAmazonAdUUID(AdType placementType) {
    switch (placementType) {
        case AdType::Banner: return FindConfigValue(&ConfigurationDelta::amazonBannerUUID_Google);
        case AdType::Interstitial: return FindConfigValue(&ConfigurationDelta::amazonInterstitialUUID_Google);
        case AdType::RewardedVideo: return FindConfigValue(&ConfigurationDelta::amazonRewardedUUID_Google);
        default: return {};
    }
}

}  // namespace Corvex
