#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/Record.h"
#include "game/config/segmentation/Segmentable.h"

namespace Corvex {

enum class AdNetworkType { None, Fake, AdMob };
enum class AdType { None, Banner, Interstitial, RewardedVideo };

// The ad units of one type of ads.
struct MultiIdAdWrapper {
    std::vector<std::string> adUnitIds;
};

// The ad units of a network. If there are several units of the same type, they are used in turn.
struct MultiIdNetworkWrapper {
    std::vector<std::string> adUnitIds;
    MultiIdAdWrapper banner, interstitial, rewardedVideo;

    std::string GetAdUnitID() const;
    std::string GetAdId(AdType placementType, int flowIndex) const;
    std::vector<std::string> GetAdIds(AdType placementType) const;

    // Tells under which names the server's JSON document contains the members of this record.
    template <class Fields>
    void Describe(Fields&& fields) {
        LIST_FIELDS(fields, adUnitIds);   // adds the member under its own name
        fields("Banner", banner);      // begins with a capital letter in the document, like the next two
        fields("Interstitial", interstitial);
        fields("RewardedVideo", rewardedVideo);
    }
};

struct TestAdGroup {
    AdNetworkType networkType = AdNetworkType::None;
    AdType type = AdType::None;
    std::string provider;
    std::string adUnitId;
};

// The ads document, in the server's format.
struct AdsConfigurationWrapper {
    std::optional<MultiIdNetworkWrapper> adMob;
    bool freeHeartAllowed = false;
    bool freeGoldAllowed = false;
    bool freeGiftAllowed = false;
    std::vector<TestAdGroup> testAdGroups;
    std::vector<std::string> testDeviceIds;
    std::optional<std::int64_t> restoreAdsTimeStamp;   // from this date on, players who have paid may see ads again

    std::string GetAdUnitID(AdNetworkType networkType) const;
    std::string GetAdId(AdNetworkType networkType, AdType placementType, int flowIndex) const;
    std::vector<std::string> GetAdIds(AdNetworkType networkType, AdType placementType) const;
    bool HasAnyAdIds(AdType placementType) const;

    // Tells under which names the server's JSON document contains the members of this record.
    template <class Fields>
    void Describe(Fields&& fields) {
        fields("AdMob", adMob);   // begins with a capital letter in the document
        LIST_FIELDS(fields, freeHeartAllowed, freeGoldAllowed, freeGiftAllowed, testAdGroups, testDeviceIds, restoreAdsTimeStamp);
    }

private:
    const MultiIdNetworkWrapper* FindNetwork(AdNetworkType networkType, const char* caller) const;
};

// Settings for ads in the game document.
struct SmartAd : Segmentable {
    std::string id;
    int numericId = 0;
    std::string adUnitIdRewarded, adUnitIdRewardedIOS;
    std::string adUnitIdInterstitial, adUnitIdInterstitialIOS;

    FIELDS_AFTER(Segmentable, id, numericId, adUnitIdRewarded, adUnitIdRewardedIOS, adUnitIdInterstitial,
                 adUnitIdInterstitialIOS)
};

struct AdsMinLevelConfiguration : Segmentable {
    int showBannerMinLevel = 0;
    int showInterstitialMinLevel = 0;

    FIELDS_AFTER(Segmentable, showBannerMinLevel, showInterstitialMinLevel)
};

enum class IdfaPlacement { None, OnAppStart, BeforeRewardedAd, AfterRewardedAd };
enum class PlatformContentStates { FullyAllowed, LiteAllowed, NotAllowed };

// When to ask the player for permission to track them, and what they get for it.
struct IdfaConfiguration {
    struct IdfaCooldown {
        int levels = 0;
        IdfaPlacement placement = IdfaPlacement::None;
    };

    PlatformContentStates platformContentState = PlatformContentStates::FullyAllowed;
    std::string incentivizedBundleId;
    IdfaPlacement initialPlacement = IdfaPlacement::None;
    IdfaCooldown cooldown;
};

}  // namespace Corvex
