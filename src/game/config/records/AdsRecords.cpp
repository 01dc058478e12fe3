#include "game/config/records/AdsRecords.h"

#include <algorithm>

#include "engine/core/Log.h"

namespace Corvex {

std::string MultiIdNetworkWrapper::GetAdUnitID() const { return adUnitIds.empty() ? std::string() : adUnitIds[0]; }

// Returns the ids under which the ad network knows our ads of this type.
std::vector<std::string> MultiIdNetworkWrapper::GetAdIds(AdType placementType) const {
    switch (placementType) {
        case AdType::None: return {};
        case AdType::Banner: return banner.adUnitIds;
        case AdType::Interstitial: return interstitial.adUnitIds;
        case AdType::RewardedVideo: return rewardedVideo.adUnitIds;
    }
    Engine::Log::Error("MultiIdNetworkWrapper::GetAdIds() placementType {} is not known.",
                       static_cast<int>(placementType));
    return {};
}

std::string MultiIdNetworkWrapper::GetAdId(AdType placementType, int flowIndex) const {
    const auto ids = GetAdIds(placementType);
    return ids.empty() ? std::string() : ids[std::max(flowIndex, 0) % ids.size()];
}

// Returns our ids for an ad network, or null if the network isn't used. `caller` is only for the log.
const MultiIdNetworkWrapper* AdsConfigurationWrapper::FindNetwork(AdNetworkType networkType, const char* caller) const {
    switch (networkType) {
        case AdNetworkType::None:
        case AdNetworkType::Fake: return nullptr;
        case AdNetworkType::AdMob: return adMob ? &*adMob : nullptr;
    }
    Engine::Log::Error("AdsConfigurationWrapper::{}() networkType {} is not known.", caller,
                       static_cast<int>(networkType));
    return nullptr;
}

std::string AdsConfigurationWrapper::GetAdUnitID(AdNetworkType networkType) const {
    const auto* network = FindNetwork(networkType, "GetAdUnitID");
    return network ? network->GetAdUnitID() : std::string();
}

std::string AdsConfigurationWrapper::GetAdId(AdNetworkType networkType, AdType placementType, int flowIndex) const {
    const auto* network = FindNetwork(networkType, "GetAdId");
    return network ? network->GetAdId(placementType, flowIndex) : std::string();
}

std::vector<std::string> AdsConfigurationWrapper::GetAdIds(AdNetworkType networkType, AdType placementType) const {
    const auto* network = FindNetwork(networkType, "GetAdIds");
    return network ? network->GetAdIds(placementType) : std::vector<std::string>();
}

bool AdsConfigurationWrapper::HasAnyAdIds(AdType placementType) const {
    return !GetAdIds(AdNetworkType::AdMob, placementType).empty();
}

}  // namespace Corvex
