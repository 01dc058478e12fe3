#pragma once

#include "sdk/analytics/EventTypes.h"
#include "sdk/analytics/events/AvroTypes.h"
#include "sdk/analytics/events/Common.h"
#include "sdk/analytics/events/Transactions.h"

namespace vn::analytics::event {

enum class AdProcessMediationLayer { Fyber, IronSource };
enum class AdProcessAdType { Rewarded, Interstitial, Banner };
enum class AdProcessTimeIntervalType { UTCDay, LocalTimeZoneDay, Session };
enum class AdOpportunityTargetResult { Targeted, NotTargeted };
enum class AdOpportunityTargetSource { Game, Config, Optimizer, AdNetwork, Custom };
enum class AdProcessRequestResult { Fill, NoFill, Failed };
enum class AdProcessLoadResult { Loaded, Failed };
enum class AdOpportunityActionResult { WatchAd, PlayOn, Exit };
enum class AdProcessShowResult { Complete, Skipped, Failed };

struct AdProcessTargetSource {
    AdOpportunityTargetSource targetSource = {};
    std::optional<bool> sourceResult;
    std::optional<std::string> predicateId;
};

struct AdProcessTargetStep {
    AdOpportunityTargetResult adTargetResult = {};
    std::optional<std::vector<AdProcessTargetSource>> adTargetSourceResults;
};

struct AdProcessIntervalCap {
    AdProcessTimeIntervalType timeIntervalType = {};
    std::optional<std::int32_t> impressionCount;
    std::int32_t impressionCap = 0;
};

struct AdProcessTrigger {
    std::string triggerId;
    std::optional<std::string> mediatorPlacementId;
    std::int64_t triggerEpochMs = 0;
    std::optional<AdProcessAdType> adType;
    std::optional<AdProcessIntervalCap> intervalAdCap;
    std::optional<std::int32_t> allowedSkipAfterSeconds;
};

struct AdProcessRequestStep {
    AdProcessRequestResult result = {};
    std::optional<std::string> failureCode;
    std::optional<std::string> adNetwork;
    std::optional<std::string> advertiserCreativeId;
    std::optional<std::string> advertiserDomain;
    std::optional<std::string> advertiserCampaignId;
    std::optional<float> price;
    std::optional<CurrencyType> priceCurrency;
};

struct AdProcessLoadStep {
    AdProcessLoadResult result = {};
    std::optional<std::string> failureCode;
    std::optional<std::int64_t> startEpochMs;
    std::optional<std::int64_t> endEpochMs;
};

struct AdProcessOpportunityStep {
    std::optional<AdOpportunityActionResult> userActionResult;
    std::int64_t userActionEpochMs = 0;
    std::optional<std::vector<AdOpportunityActionResult>> userActionsAvailable;
    std::optional<UUID> appPopupEventUUID;
};

struct AdProcessShowStep {
    AdProcessShowResult result = {};
    std::optional<std::string> failureCode;
    std::optional<std::int64_t> startEpochMs;
    std::optional<std::int64_t> endEpochMs;
    std::optional<std::vector<std::int64_t>> clicksEpochMs;
};

struct AdProcessRewardStep {
    std::int64_t rewardEpochMs = 0;
    std::optional<UUID> itemActionEventUUID;
};

// What has happened to one ad, from the request to the reward. Steps that the ad hasn't reached are empty.
struct AdProcess {
    static constexpr int schemaId = 1206;

    EventHeader header;
    AdProcessMediationLayer adMediation = {};
    std::optional<AdProcessTargetStep> targetStep;
    AdProcessTrigger trigger;
    std::optional<AdProcessRequestStep> requestStep;
    std::optional<AdProcessLoadStep> loadStep;
    std::optional<AdProcessOpportunityStep> opportunityStep;
    std::optional<AdProcessShowStep> showStep;
    std::optional<AdProcessRewardStep> rewardStep;
    bool suspectedCrash = false;
};

}  // namespace vn::analytics::event
