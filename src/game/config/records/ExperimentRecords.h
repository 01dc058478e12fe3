#pragma once

#include <optional>
#include <string>
#include <vector>

#include "game/words/ProgressSaveMethod.h"

namespace Corvex {

// The changes that an experiment makes to the configuration. If a value isn't set, the next experiment may set it. If
// none does, the feature uses its default.
struct ConfigurationDelta {
    struct Offers {
        std::string experimentTag;
    };
    struct Clubs {
        bool fallSpecialActive = false;
    };
    struct GoldFactor {
        std::optional<int> minGold, maxGold;
        std::optional<double> winChanceModification;
    };
    struct LevelDifficulty {
        std::vector<GoldFactor> goldFactors;
    };
    struct Booster {
        bool showHLAdsWhenUseUp = true;
        int showFLAdsFTUEMinLevel = 6;
    };

    int startTileSetId = 0;
    std::vector<std::string> experimentalWorldNames;
    std::optional<Offers> offers;
    std::optional<ProgressSaveMethod> progressSaveMethod;
    std::optional<Clubs> clubs;
    std::optional<LevelDifficulty> levelDifficulty;
    std::optional<Booster> booster;
    std::string initialHint, initialBomb, initialPowerUpsDart, initialFlashlight, initialUndo;
    std::optional<bool> useAdOrientedUA;
    std::string inviteLink, socialLink;
    std::optional<int> catalogPurgeVersion;
    std::optional<int> freeGoldAdTimeoutMinutes, freeGoldAdMaxAdCount;
    std::string freeGoldAdProductId, freeGoldAdFollowingProductId;
    std::optional<int> freeHeartAdCooldownMinutes;
    std::optional<int> challengesMinWorld, challengesMinLevel;
    std::optional<bool> onbPh2Status;
    std::vector<std::string> traceClubWeekly;
    std::optional<bool> useBlacklist;
    std::vector<int> bennerAdBlockedLevels;
    std::optional<float> removeAdsDays;
    std::optional<bool> disableUnlockFirstLevel;
    std::optional<float> stormBoostClearPercentage;
    std::optional<int> stormBoostPreserveMatchesCount;
    std::string amazonAppID_Google, amazonAppID_Apple;
    std::string amazonInterstitialUUID_Google, amazonBannerUUID_Google, amazonRewardedUUID_Google;
    std::string amazonInterstitialUUID_Apple, amazonBannerUUID_Apple, amazonRewardedUUID_Apple;
    std::optional<bool> enableAmazonTesting;
};

// Lets GetConfigValue() look for a single value in a section, instead of the whole section. Returns a function that finds this
// value in the settings of an experiment.
//
//     GetConfigValue(ValueOf(&ConfigurationDelta::clubs, &ConfigurationDelta::Clubs::fallSpecialActive), IsTrue())
template <class Section, class T>
auto ValueOf(std::optional<Section> ConfigurationDelta::*section, T Section::*value) {
    return [=](const ConfigurationDelta& delta) {
        const std::optional<Section>& found = delta.*section;
        return found ? std::optional<T>((*found).*value) : std::nullopt;
    };
}

struct Experiment {
    std::string experimentName;
    std::string experimentGroup;
    std::optional<ConfigurationDelta> configurationDelta;
};

struct ExperimentConfigurationWrapper {
    std::vector<Experiment> experiments;
};

}  // namespace Corvex
