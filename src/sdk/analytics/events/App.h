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

// Loading has begun, or ended.
struct AppInit {
    static constexpr int schemaId = 1213;

    EventHeader header;
    AppInitTimeline timeline = {};
    std::optional<std::vector<Identifier>> identifiers;
};

// The game has started, or is back.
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

// The player has left the game for now.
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

// What the player has changed in his settings.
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

// What the player did with a popup.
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

// Something failed within the analytics themselves.
struct AnalyticsClientError {
    static constexpr int schemaId = 1208;
    static constexpr bool isInternal = true;

    EventHeader header;
    std::optional<std::string> errorDescription;
    std::optional<std::string> stackTrace;
};

}  // namespace vn::analytics::event
