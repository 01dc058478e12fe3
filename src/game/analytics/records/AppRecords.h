#pragma once

#include "engine/core/Log.h"
#include "game/analytics/records/AnalyticsData.h"
#include "sdk/adnetwork/TrackingStatus.h"

namespace Corvex::AnalyticsDataDispatching {

struct AnalyticsLogData : AnalyticsData {
    Engine::LogType logType = Engine::LogType::Error;   // not sent to services

    KEYED(std::string, Type, "log.type")
    KEYED(std::string, Code, "log.code")
    KEYED(std::string, StackTrace, "log.stackTrace")
    KEYED(std::string, Message, "log.message")
    KEYED(std::string, Details, "log.details")
    KEYED(std::string, Position, "log.position")
    KEYED(bool, IsMainThread, "log.isMainThread")
};

// The player has opened a screen or a popup. Popups can add their own entries.
struct AnalyticsNavigationData : AnalyticsData {
    KEYED(std::string, ScreenName, "navigation.screenName")
    KEYED(std::string, PopupName, "navigation.popupName")
    KEYED(bool, IsAutoPu, "navigation.isAutoPu")
};

struct AnalyticsSceneLoadingData : AnalyticsData {
    KEYED(std::string, SceneName, "sceneLoading.sceneName")
    KEYED(double, LoadingDurationInSeconds, "sceneLoading.loadingDurationInSeconds")
};

// A step in loading the menu.
struct AnalyticsMenuLoadingData : PrefixedAnalyticsData {
    KEYED(int, Step, "menuLoading.step")
    KEYED(bool, IsLast, "menuLoading.last")

    AnalyticsMenuLoadingData(int step, bool isLast) : PrefixedAnalyticsData("menuLoading") {
        SetStep(step).SetIsLast(isLast);
    }
};

struct AnalyticsInitialLoadData : AnalyticsData {
    KEYED(std::string, GameLanguage, "initialLoad.gameLanguage")
    KEYED(bool, LimitAdTracking, "initialLoad.limitAdTracking")
    KEYED(int, NumFriendsPlaying, "initialLoad.numFriendsPlaying")
};

struct AnalyticsFocusData : AnalyticsData {
    KEYED(bool, IsFocused, "focus.isFocused")
};

struct AnalyticsNetworkData : AnalyticsData {
    KEYED(std::string, Status, "network.status")
};

// A step of a tutorial.
struct AnalyticsFTUEData : AnalyticsData {
    KEYED(std::string, Version, "ftue.version")
    KEYED(std::string, Name, "ftue.name")
    KEYED(int, Step, "ftue.step")
    KEYED(int, InternalStep, "ftue.internalStep")
    KEYED(std::string, Type, "ftue.type")
    KEYED(bool, WasSkipped, "ftue.wasSkipped")
};

// The notification that the player has tapped to open the game.
struct AnalyticsNotificationData : AnalyticsData {
    KEYED(std::string, Message, "notification.message")
    KEYED(std::string, Title, "notification.title")
    KEYED(std::string, Badge, "notification.badge")
    KEYED(std::string, FireDate, "notification.fireDate")
    KEYED(std::string, Fb_push_campaign, "fb_push_campaign")
};

struct AnalyticsRateMeData : AnalyticsData {
    KEYED(int, Stars, "rateMe.stars")
    KEYED(std::string, Reason, "rateMe.reason")
};

// The prompt that asks whether the player allows tracking, and their answer.
struct AnalyticsIdfaData : AnalyticsData {
    enum class Popups { InGame, System };
    enum class Actions { Prompted, Allowed, Denied };
    using TrackingStatus = Vantor::AppleAdNetworkSdk::TrackingStatus;

    KEYED_NAME(Popups, Popup, "idfa.popup")
    KEYED_NAME(Actions, Action, "idfa.action")
    KEYED_NAME(TrackingStatus, OldState, "idfa.oldState")
    KEYED_NAME(TrackingStatus, NewState, "idfa.newState")
    KEYED(int, ReminderCount, "idfa.reminderCount")
    KEYED(std::string, Placement, "idfa.placement")
};

// The player's consent to the use of their data.
struct AnalyticsCMPData : AnalyticsData {
    KEYED(std::string, Platform, "cmp.ConsentManagementPlatform")
    KEYED(std::string, DeviceId, "cmp.CMPDeviceId")
    KEYED(std::string, TCConsentString, "cmp.TCConsentString")
};

}  // namespace Corvex::AnalyticsDataDispatching
