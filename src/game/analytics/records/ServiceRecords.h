#pragma once

#include "game/analytics/records/AnalyticsData.h"
#include "game/words/ProgressSaveMethod.h"

namespace Corvex::AnalyticsDataDispatching {

// A call of a backend function.
struct AnalyticsLambdaData : AnalyticsData {
    KEYED(std::string, ARN, "lambda.arn")
    KEYED(std::string, GUID, "lambda.guid")
    KEYED(bool, Success, "lambda.success")
    KEYED(std::string, Error, "lambda.error")
};

// A request to the content delivery network.
struct AnalyticsCFRData : AnalyticsData {
    enum class Types { AssetBundle };

    KEYED_NAME(Types, Type, "cfr.type")
    KEYED(std::string, Identifier, "cfr.identifier")
    KEYED(std::string, GUID, "cfr.guid")
    KEYED(bool, Success, "cfr.success")
    KEYED(std::string, Error, "cfr.error")
};

// A login with Facebook or a similar service.
struct AnalyticsLoginData : AnalyticsData {
    KEYED(std::string, ThirdPartyLoginType, "login.thirdPartyLoginType")
    KEYED(std::string, ThirdPartyLoginId, "login.thirdPartyLoginId")
    KEYED(bool, AutoLogin, "login.autoLogin")
    KEYED(std::string, ErrorCode, "login.errorCode")
    KEYED(std::string, ErrorReason, "login.errorReason")
};

// An A/B test, and the player's group in it.
struct AnalyticsExperimentData : AnalyticsData {
    KEYED(std::string, ExperimentName, "experiment.name")
    KEYED(std::string, ExperimentGroup, "experiment.group")
};

// A link with a gift for the player.
struct AnalyticsDeeplinkData : AnalyticsData {
    KEYED(std::string, Url, "deeplink.url")
    KEYED(std::string, GiftId, "deeplink.giftId")
    KEYED(std::string, BundleId, "deeplink.bundleId")
};

// The player's progress in the backend. It is reported when it differs from the progress on the device. The player then
// has to choose one of the two.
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

// A copy of the player's saved state that the backend has requested.
struct AnalyticsProgressCheckpointData : AnalyticsData {
    enum class Actions { Create, Load };

    KEYED_NAME(Actions, Action, "progressCheckpoint.action")
    KEYED(std::string, CheckpointGUID, "progressCheckpoint.checkpointGuid")
};

}  // namespace Corvex::AnalyticsDataDispatching
