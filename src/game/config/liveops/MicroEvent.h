#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "game/config/liveops/TriggerConfigurable.h"

namespace Corvex {

class MicroEventSetting;

enum class PopupLink { None, Shop, PiggyBank, WeeklyTournament, Club, Test };

// A short goal with a reward, or a temporary effect such as a discount.
class MicroEvent : public TriggerConfigurable {
public:
    enum class Goal {
        WinLevels, WinLevelsWithoutLosing, WinHardLevels, WinHardLevelsWithoutLosing, MakeClubDonations, OpenPiggyBank,
        MakePurchases, PayDollar, EarnGold, EarnStars, EarnSouvenirs, CollectWatermarks
    };
    enum class Effect {
        ShopSale, ShopSaleLimited, DiscountHighlight, DiscountHint, DiscountBomb, DiscountShuffle, DiscountTime
    };
    enum class LevelFilter { None, Even, Odd, _5th, _10th, _25th, _50th, _100th, Hard };
    friend std::map<std::string_view, LevelFilter> GetAliases(LevelFilter) { return {{"Any", LevelFilter::None}}; }

    struct EffectConfig {
        LevelFilter levelFilter = LevelFilter::None;
        std::optional<Effect> effect;
        float effectValue = 0, upgradeEffectValue = 0;
        std::map<std::string, std::string> bonusBundles, upgradedBonusBundles;   // key: id of the purchased item

        float GetEffectValue(const MicroEventSetting& setting) const;
    };
    struct GoalConfig {
        std::optional<Goal> goal;
        float target = 0;            // PayDollar: in dollars
        float targetParameter = 0;   // MakePurchases: purchases only count towards the goal if they are above this price tier
        std::string rewardBundleId, upgradedRewardBundleId;
        int repeatCount = 0;
    };
    struct InfoTags {
        std::string id, addressable, infoTime, infoTag1, infoTag2, infoTag3, infoTag4, infoLast;
    };

    std::vector<std::string> microEventGroups;
    std::vector<EffectConfig> effects;
    std::optional<GoalConfig> goal;
    std::string skin, upgradeSkin;
    bool showPopup = false, showIcon = false;
    bool hideBundlePreview = false, hideProgressBar = false;
    PopupLink popupLink = PopupLink::None;
    bool isChained = false;
    std::string chainedME;   // id of the next event in the chain
    std::optional<int> questRunsCount;
    int announcerNumericId = 0;
    int minTier = 0;         // purchases of at least this price tier upgrade the event; 0 means no upgrades
    std::string textTopTag, textBottomTag, rewardTag, buttonTag;
    int endNotificationMinutes = 0;
    std::string infoId;
    std::optional<InfoTags> infoTags;

    bool IsValid() const override;
    const std::string& GetSkin(const MicroEventSetting& setting) const;
    std::string GetGoalRewardBundleId(const MicroEventSetting& setting) const;

    FIELDS_AFTER(TriggerConfigurable, microEventGroups, effects, goal, skin, upgradeSkin, showPopup, showIcon,
                 hideBundlePreview, hideProgressBar, popupLink, isChained, chainedME, questRunsCount,
                 announcerNumericId, minTier, textTopTag, textBottomTag, rewardTag, buttonTag, endNotificationMinutes,
                 infoId, infoTags)
};

}  // namespace Corvex
