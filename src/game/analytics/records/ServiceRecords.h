#pragma once

#include "game/analytics/records/AnalyticsData.h"
#include "game/words/ProgressSaveMethod.h"

namespace Corvex::AnalyticsDataDispatching {

// A call of a function of the backend.
struct AnalyticsLambdaData : AnalyticsData {
    KEYED(std::string, ARN, "lambda.arn")
    KEYED(std::string, GUID, "lambda.guid")
    KEYED(bool, Success, "lambda.success")
    KEYED(std::string, Error, "lambda.error")
};

// A request to the content network.
struct AnalyticsCFRData : AnalyticsData {
    enum class Types { AssetBundle };

    KEYED_NAME(Types, Type, "cfr.type")
    KEYED(std::string, Identifier, "cfr.identifier")
    KEYED(std::string, GUID, "cfr.guid")
    KEYED(bool, Success, "cfr.success")
    KEYED(std::string, Error, "cfr.error")
};

// A sign-in at Facebook and the like.
struct AnalyticsLoginData : AnalyticsData {
    KEYED(std::string, ThirdPartyLoginType, "login.thirdPartyLoginType")
    KEYED(std::string, ThirdPartyLoginId, "login.thirdPartyLoginId")
    KEYED(bool, AutoLogin, "login.autoLogin")
    KEYED(std::string, ErrorCode, "login.errorCode")
    KEYED(std::string, ErrorReason, "login.errorReason")
};

// A group that the player is in.
struct AnalyticsExperimentData : AnalyticsData {
    KEYED(std::string, ExperimentName, "experiment.name")
    KEYED(std::string, ExperimentGroup, "experiment.group")
};

// A link that brought a gift.
struct AnalyticsDeeplinkData : AnalyticsData {
    KEYED(std::string, Url, "deeplink.url")
    KEYED(std::string, GiftId, "deeplink.giftId")
    KEYED(std::string, BundleId, "deeplink.bundleId")
};

// The backend has another progress than the device, until the player chooses.
struct AnalyticsProgressSyncData : AnalyticsData {
    KEYED(std::string, ServerId, "progressSync.serverId")
    KEYED(int, ServerAbsoluteLevelIndex, "progressSync.serverAbsoluteLevelIndex")
    KEYED(int, ServerGold, "progressSync.serverGold")
};

struct AnalyticsProgressRepairData : AnalyticsData {
    enum class Placements { OnLoad, OnSync };

    KEYED_NAME(Placements, Placement, "progressRepair.placement")
    KEYED_NAME(ProgressSaveMethod, ProgressSaveMethod, "progressRepair.progressSaveMethod")
    KEYED(bool, ProgressFoundOnMainMethod, "progressRepair.progressFoundOnMainMethod")
    KEYED(bool, ProgressFoundOnFallbackMethod, "progressRepair.progressFoundOnFallbackMethod")
};

// A copy of the saved state that the backend asked for.
struct AnalyticsProgressCheckpointData : AnalyticsData {
    enum class Actions { Create, Load };

    KEYED_NAME(Actions, Action, "progressCheckpoint.action")
    KEYED(std::string, CheckpointGUID, "progressCheckpoint.checkpointGuid")
};

}  // namespace Corvex::AnalyticsDataDispatching
