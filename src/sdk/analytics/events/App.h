#pragma once

#include "sdk/analytics/EventTypes.h"
#include "sdk/analytics/events/AvroTypes.h"
#include "sdk/analytics/events/Common.h"
#include "sdk/analytics/events/PlayerState.h"
#include "sdk/analytics/events/Resources.h"

namespace vn::analytics::event {

enum class AppInitTimeline { LoadStart, LoadEnd };
enum class AppOpenMethod { standard, localNotification, pushNotification, URL };
enum class ConnectionType { Local, Mobile, Offline };
enum class Orientation { Portrait, Landscape, Both };
enum class AppPopupSource { CRM, Game };
enum class AppPopupAction { Ok, Cancel, Close, Custom };

// The game has started loading, or has finished it.
struct AppInit {
    static constexpr int schemaId = 1213;

    EventHeader header;
    AppInitTimeline timeline = {};
    std::optional<std::vector<Identifier>> identifiers;
};

// The game was started, or came back to the foreground.
struct AppForegroundedAndInit {
    static constexpr int schemaId = 1212;

    EventHeader header;
    std::vector<Identifier> identifiers;
    GameBalances balances;
    AppOpenMethod openMethod = {};
    std::optional<PlayerState> playerState;
    std::optional<std::string> openInfo;
    std::optional<std::int32_t> currentTZOffsetMinutes;
    std::optional<std::string> deviceFamily;
    std::optional<std::string> deviceModel;
    std::optional<ConnectionType> connection;
    std::optional<AvroMap<std::string>> libraryVersions;
    std::optional<std::string> locale;
    std::optional<std::string> os;
    std::optional<std::string> browserName;
    std::optional<std::string> pushNotificationToken;
};

// The game went into the background.
struct AppBackgrounded {
    static constexpr int schemaId = 1210;
    static constexpr bool isInternal = true;

    EventHeader header;
    std::vector<Identifier> identifiers;
    GameBalances balances;
    std::optional<PlayerState> playerState;
    std::optional<std::int32_t> sessionDurationMS;
    std::optional<std::int32_t> currentTZOffsetMinutes;
    std::optional<std::string> deviceFamily;
    std::optional<std::string> deviceModel;
    std::optional<ConnectionType> connection;
    std::optional<AvroMap<std::string>> libraryVersions;
    std::optional<std::string> locale;
    std::optional<std::string> os;
    std::optional<std::string> browserName;
};

// The player has changed a setting.
struct AppSettings {
    static constexpr int schemaId = 1215;

    EventHeader header;
    std::optional<Orientation> orientation;
    std::optional<std::int32_t> musicVolume;
    std::optional<std::int32_t> sfxVolume;
    std::optional<bool> notificationsEnabled;
    std::optional<std::string> inGameSelectedLanguage;
    std::optional<AvroMap<std::string>> customSettings;
};

// The player has closed a popup or tapped one of its buttons.
struct AppPopup {
    static constexpr int schemaId = 1214;

    EventHeader header;
    std::string popupId;
    AppPopupSource source = {};
    AppPopupAction action = {};
    std::optional<std::string> customAction;
    std::optional<PlayerState> playerState;
};

struct AppError {
    static constexpr int schemaId = 1211;

    EventHeader header;
    std::string errorId;
    std::optional<std::string> errorDescription;
    std::optional<PlayerState> playerState;
};

// An error in the analytics SDK itself.
struct AnalyticsClientError {
    static constexpr int schemaId = 1208;
    static constexpr bool isInternal = true;

    EventHeader header;
    std::optional<std::string> errorDescription;
    std::optional<std::string> stackTrace;
};

}  // namespace vn::analytics::event
