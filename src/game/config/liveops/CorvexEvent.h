#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/Json.h"
#include "engine/core/JsonType.h"
#include "game/config/liveops/CorvexConfigurable.h"
#include "game/words/GiftType.h"

namespace Corvex {

// A timed event in the calendar. Each type of event has its own subclass, with the configuration of that feature.
class CorvexEvent : public CorvexConfigurable {
public:
    enum class EventTypes {
        Theme, BattlePass, LuckyStreak, Comeback, DogChallenge, LuckyWheel, AdStreak, WelcomeWagon, WelcomeWeek,
        BoosterSale, PiggySale, Survey, LevelDifficultyABTestEvent, ShortLevelABTestEvent, PLBAdsEvent,
        DifficultyParamsEvent, StreakEvent, SuperBoosterEvent, BoostersQuickSale, MiniTournament
    };

    // Read() creates the record for an entry, and FindType() describes its fields. Both return null for unknown types.
    static std::shared_ptr<CorvexEvent> Read(const Engine::Json& entry);
    static const Engine::JsonType* FindType(const Engine::Json& entry);

    std::optional<StartConditionData> triggers;
    std::optional<EventTypes> type;

    const StartConditionData* GetTriggers() const override { return triggers ? &*triggers : nullptr; }
    std::string GetConfigurableType() const override;   // the name of `type`, for example "LuckyWheel"

    virtual bool IsStandalone() const { return true; }                     // false for events that only start after another event
    virtual std::vector<std::string> GetRewardIds() const { return {}; }   // ids of all bundles that the event can grant
    virtual const char* FindFault() const { return nullptr; }              // describes a mistake in the record; null if it has none

    FIELDS_AFTER(CorvexConfigurable, triggers, type)
};

struct Theme : CorvexEvent {
    static constexpr EventTypes eventType = EventTypes::Theme;

    std::string addressableName;

    FIELDS_AFTER(CorvexEvent, addressableName)
};

struct BattlePass : CorvexEvent {
    static constexpr EventTypes eventType = EventTypes::BattlePass;

    std::string battlePassNameLocalTag;
    int minLevel = 0;
    int hardLevelMultiplier = 0, firstTryMultiplier = 0, secondTryMultiplier = 0;
    std::vector<int> pointsRequired;   // total points at which each level is reached
    std::string RewardsFreeBundlePrefix, RewardsPaidBundlePrefix;
    std::string goldenPassBundleId;
    int showDayLeftDays = 0;
    std::string skin;
    std::string itemShadowColorHex;
    bool shopNewSkin = false;
    std::string shopHeaderLocTag;

    std::vector<int> GetPointsToNextLevels() const;   // points from each level to the next; 0 for the last level
    std::string GetRewardId(int level, bool paid) const;
    std::string GetBrandRewardId() const { return RewardsPaidBundlePrefix + "Brand"; }
    std::vector<std::string> GetRewardIds() const override;

    FIELDS_AFTER(CorvexEvent, battlePassNameLocalTag, minLevel, hardLevelMultiplier, firstTryMultiplier,
                 secondTryMultiplier, pointsRequired, RewardsFreeBundlePrefix, RewardsPaidBundlePrefix,
                 goldenPassBundleId, showDayLeftDays, skin, itemShadowColorHex, shopNewSkin, shopHeaderLocTag)
};

struct LuckyStreak : CorvexEvent {
    static constexpr EventTypes eventType = EventTypes::LuckyStreak;

    struct RankedRewards {
        int requiredWins = 0;
        std::string booster;
    };

    int maxStreak = 0;
    std::vector<RankedRewards> rankedRewards;

    FIELDS_AFTER(CorvexEvent, maxStreak, rankedRewards)
};

struct Comeback : CorvexEvent {
    static constexpr EventTypes eventType = EventTypes::Comeback;

    std::vector<std::string> rewardBundleIds;

    FIELDS_AFTER(CorvexEvent, rewardBundleIds)
};

struct DogChallenge : CorvexEvent {
    static constexpr EventTypes eventType = EventTypes::DogChallenge;

    struct StormEvent {
        bool enable = false;
        std::string rewardBundleId;
    };

    std::string rewardBundleId;
    int levelOffsetMin = 0, levelOffsetMax = 0;
    StormEvent stormEvent;

    const std::string& GetRewardBundleId() const;   // the storm event's reward if that event is enabled, otherwise rewardBundleId
    std::vector<std::string> GetRewardIds() const override { return {GetRewardBundleId()}; }

    FIELDS_AFTER(CorvexEvent, rewardBundleId, levelOffsetMin, levelOffsetMax, stormEvent)
};

struct LuckyWheel : CorvexEvent {
    static constexpr EventTypes eventType = EventTypes::LuckyWheel;

    enum class WedgeType { Normal, White, Multiplier };

    struct Reward {
        std::string bundleId;
        int position = 0;
        std::string possibility;
        WedgeType wedgeType = WedgeType::Normal;
        float multiplier = 0;
    };

    int minStars = 0;
    int wedgeAmount = 0;
    float resetHour = 0;
    std::string goldenRewardActivation;
    int superLuckyWheelId = 0;   // for daily wheels: numericId of the golden wheel; for golden wheels: 0
    bool goldenMultiplierEnable = false;
    bool respinEnable = false;
    std::vector<Reward> rewards;

    int GetMinLevel() const;   // the lowest level that the segmentation rule allows, counted from 0
    bool IsStandalone() const override { return superLuckyWheelId != 0; }   // false for golden wheels
    std::vector<std::string> GetRewardIds() const override;
    const char* FindFault() const override { return wedgeAmount < 1 || rewards.empty() ? "has nothing to win" : nullptr; }

    FIELDS_AFTER(CorvexEvent, minStars, wedgeAmount, resetHour, goldenRewardActivation, superLuckyWheelId,
                 goldenMultiplierEnable, respinEnable, rewards)
};

struct AdStreak : CorvexEvent {
    static constexpr EventTypes eventType = EventTypes::AdStreak;

    struct Streak {
        std::optional<GiftType> giftType;
        std::string bundleId;
    };

    int minStreak = 0, maxStreak = 0;
    double maxStreakProbability = 0;
    int adCooldownInSeconds = 0;
    int minLevelIndex = 0;
    std::vector<Streak> streaks;

    FIELDS_AFTER(CorvexEvent, minStreak, maxStreak, maxStreakProbability, adCooldownInSeconds, minLevelIndex, streaks)
};

struct WelcomeWagon : CorvexEvent {
    static constexpr EventTypes eventType = EventTypes::WelcomeWagon;

    std::string bundleId;
    float winChanceGain = 0;

    std::vector<std::string> GetRewardIds() const override { return {bundleId}; }

    FIELDS_AFTER(CorvexEvent, bundleId, winChanceGain)
};

struct WelcomeWeek : CorvexEvent {
    static constexpr EventTypes eventType = EventTypes::WelcomeWeek;
    static constexpr int days = 7;

    std::vector<std::string> rewardBundleIds, finalContributionBundleIds, rewardAdditionalBundleIds;
    std::string finalRewardBundleId;
    bool hasDoubleReward = false;
    bool isEnding = false;

    std::vector<std::string> GetRewardIds() const override;
    const char* FindFault() const override;

    FIELDS_AFTER(CorvexEvent, rewardBundleIds, finalContributionBundleIds, rewardAdditionalBundleIds,
                 finalRewardBundleId, hasDoubleReward, isEnding)
};

struct BoosterSale : CorvexEvent {
    static constexpr EventTypes eventType = EventTypes::BoosterSale;

    std::string plbBombBundleId, dogBundleId, scoreBundleId, hightlightBundleId, undoBundleId, dartBundleId,
        hintBundleId, bombBundleId, shuffleBundleId;
    std::string plbBombDesLoc, dogDesLoc, scoreDesLoc, hightlightDesLoc, undoDesLoc, dartDesLoc, hintDesLoc,
        bombDesLoc, shuffleDesLoc;
    std::string plbBombHeaderLoc, dogHeaderLoc, scoreHeaderLoc, hightlightHeaderLoc, undoHeaderLoc, dartHeaderLoc,
        hintHeaderLoc, bombHeaderLoc, shuffleHeaderLoc;

    FIELDS_AFTER(CorvexEvent, plbBombBundleId, dogBundleId, scoreBundleId, hightlightBundleId, undoBundleId,
                 dartBundleId, hintBundleId, bombBundleId, shuffleBundleId, plbBombDesLoc, dogDesLoc, scoreDesLoc,
                 hightlightDesLoc, undoDesLoc, dartDesLoc, hintDesLoc, bombDesLoc, shuffleDesLoc, plbBombHeaderLoc,
                 dogHeaderLoc, scoreHeaderLoc, hightlightHeaderLoc, undoHeaderLoc, dartHeaderLoc, hintHeaderLoc,
                 bombHeaderLoc, shuffleHeaderLoc)
};

struct PiggySale : CorvexEvent {
    static constexpr EventTypes eventType = EventTypes::PiggySale;

    std::vector<int> rewardPercentageIncrease;

    int GetCurrentSalePercentage() const { return rewardPercentageIncrease.empty() ? 0 : rewardPercentageIncrease[0]; }

    FIELDS_AFTER(CorvexEvent, rewardPercentageIncrease)
};

struct Survey : CorvexEvent {
    static constexpr EventTypes eventType = EventTypes::Survey;

    std::string link;
    float nextCoolDown = 0;
    int maxPopup = 0;

    FIELDS_AFTER(CorvexEvent, link, nextCoolDown, maxPopup)
};

// Has no fields: players for whom this event is active are the test group.
struct LevelDifficultyABTest : CorvexEvent {
    static constexpr EventTypes eventType = EventTypes::LevelDifficultyABTestEvent;
};

struct ShortLevelABTest : CorvexEvent {
    static constexpr EventTypes eventType = EventTypes::ShortLevelABTestEvent;

    std::vector<std::string> cityNames;
    std::string additionalCityName;

    FIELDS_AFTER(CorvexEvent, cityNames, additionalCityName)
};

struct PLBAdsEvent : CorvexEvent {
    static constexpr EventTypes eventType = EventTypes::PLBAdsEvent;

    int probFlashlight = 0, probBomb = 0, probDog = 0, probCombo = 0;   // how often each booster is chosen, relative to the others
    int probNone = 0;                                                   // how often no booster is offered, in percent
    std::vector<std::string> order;

    FIELDS_AFTER(CorvexEvent, probFlashlight, probBomb, probDog, probCombo, probNone, order)
};

struct DifficultyParamsEvent : CorvexEvent {
    static constexpr EventTypes eventType = EventTypes::DifficultyParamsEvent;

    float zeroBucketProb = 0;
    float normalLevelModifier = 0;
    int minimumSeedsPerBucket = 0;

    FIELDS_AFTER(CorvexEvent, zeroBucketProb, normalLevelModifier, minimumSeedsPerBucket)
};

struct StreakEvent : CorvexEvent {
    static constexpr EventTypes eventType = EventTypes::StreakEvent;
    static constexpr int maxStrikes = 3;   // there is no room for more balloons

    struct CheckPoint {
        int nodeId = 0;
        std::string bundleId;
    };
    struct InfoTags {
        std::string id, infoTime, infoTag1, infoTag2, infoTag3;
    };

    int minLevel = 0;
    int nodesCount = 0;
    int strikesCount = 0;
    bool fallbackToStart = false;
    bool refillAtCheckPoint = false;
    std::vector<CheckPoint> checkpoints;
    InfoTags infoTags;
    std::string skin;
    int endNotificationMinutes = 0;

    int GetStrikeCount() const { return strikesCount >= 2 ? strikesCount : 1; }
    std::vector<CheckPoint> GetValidCheckPoints() const;   // sorted; includes the first and the last node
    std::vector<std::string> GetRewardIds() const override;
    const char* FindFault() const override;

    FIELDS_AFTER(CorvexEvent, minLevel, nodesCount, strikesCount, fallbackToStart, refillAtCheckPoint, checkpoints,
                 infoTags, skin, endNotificationMinutes)
};

struct SuperBooster : CorvexEvent {
    static constexpr EventTypes eventType = EventTypes::SuperBoosterEvent;

    struct DifficultySettings {
        int wins = 0;
        float winrate = 0;
        float chance = 0;
    };

    std::string boosterType;
    int minLevel = 0;
    std::vector<int> notifications, activationVsLevels, infiniteActivations;
    int superILB = 0;
    int superSpecialTile = 0;
    float stormClearPercentage = 0;
    int stormPreserveMatches = 0;
    std::vector<DifficultySettings> difficulty;

    FIELDS_AFTER(CorvexEvent, boosterType, minLevel, notifications, activationVsLevels, infiniteActivations, superILB,
                 superSpecialTile, stormClearPercentage, stormPreserveMatches, difficulty)
};

struct BoostersQuickSale : CorvexEvent {
    static constexpr EventTypes eventType = EventTypes::BoostersQuickSale;

    bool ILBBombSale = false, ILBDartSale = false, ILBHintSale = false, ILBUndoSale = false;

    FIELDS_AFTER(CorvexEvent, ILBBombSale, ILBDartSale, ILBHintSale, ILBUndoSale)
};

struct MiniTournament : CorvexEvent {
    static constexpr EventTypes eventType = EventTypes::MiniTournament;
    static constexpr int maxStages = 3;
    static constexpr int maxBots = 4;   // in each race; others would be invisible

    enum class BotType { Easy, Medium, Hard };

    struct BotConfig {
        int winMaxTick = 0, winMinTick = 0, loseMaxTick = 0, loseMinTick = 0;
        std::string botType;

        BotType GetBotType() const;
    };
    struct StageConfig {
        std::string rewardBundles;
        int numberOfWins = 0;
        int numberOfHardBots = 0, numberOfMediumBots = 0, numberOfEasyBots = 0;
        int firstWinPercentage = 0, secondWinPercentage = 0;
        std::string consolationPrize;
        int minLevelConsolation = 0;
        int maxConsolationCount = 2;
    };

    std::string skin;
    std::vector<BotConfig> bots;
    std::vector<StageConfig> stageConfigs;
    int winStreakCount = 0;
    int minimumProgress = 0;
    int minLevel = 0;

    const char* FindFault() const override;

    FIELDS_AFTER(CorvexEvent, skin, bots, stageConfigs, winStreakCount, minimumProgress, minLevel)
};

}  // namespace Corvex
