#pragma once

#include "sdk/analytics/AnalyticsIdentifiers.h"
#include "sdk/analytics/AnalyticsSender.h"
#include "sdk/analytics/AnalyticsSerializer.h"
#include "sdk/analytics/events/Identity.h"
#include "sdk/analytics/geo/AnalyticsGeoDistanceEmbedder.h"
#include "sdk/common/context/LibraryBuildInfo.h"
#include "sdk/common/executor/ICommonAppBehavior.h"
#include "sdk/common/platform/TimeFunctions.h"

namespace vn::analytics::event {
struct AppBackgrounded;
struct RoundEnd;
}  // namespace vn::analytics::event

namespace Vantor::AnalyticsSdk {

// Sends events to the analytics collector. The caller fills in a record. Send() adds the fields that all events have,
// and the state of the player:
//
//     RoundStart start{.roundUUID = round};
//     Put(start.header.customData, "level.id", "12");
//     AnalyticsService::GetService().Send(start);
//
// This class also counts sessions. A session ends when the player is away for longer than AnalyticsPrefs::sessionTimeout.
//
// Errors while sending an event are logged, and never reach the caller.
class AnalyticsService {
public:
    using UUID = vn::analytics::event::UUID;

    struct Parts {
        std::shared_ptr<const AnalyticsSettings> settings;
        AnalyticsCallbacks callbacks;
        std::shared_ptr<AnalyticsSender> sender;
        std::shared_ptr<AnalyticsIdentifiers> identifiers;
        std::shared_ptr<CommonSdk::IExecutor> executor;
        std::shared_ptr<const CommonSdk::ITimeFunctions> timeFunctions;
        std::shared_ptr<CommonSdk::ICommonAppBehavior> appBehavior;
        CommonSdk::LibraryBuildInfo::Libraries libraries;
        std::filesystem::path folder;
    };

    // Does nothing if already initialized.
    static void Init(std::shared_ptr<AnalyticsSettings> settings, AnalyticsCallbacks callbacks);
    static AnalyticsService& GetService();   // throws if Init() wasn't called

    explicit AnalyticsService(const Parts& parts);
    ~AnalyticsService();
    void Start();

    void AppInitialized();   // call this when the game has loaded

    // Fills in the missing fields of the event, sends it, and returns its id. An event that already has an id isn't sent again.
    template <class Record>
    UUID Send(Record& event) {
        if (!event.header.eventUUID.IsEmpty()) return event.header.eventUUID;
        return SendEvent(event, [this](Record& record) { FillGameData(record); });
    }
    template <class Record>
    UUID Send(Record&& event) { return Send(event); }

    void Flush() { parts.sender->PrepareMessageBox(true); }

    Engine::Event<const SentEvent&> onEventSent;

    AnalyticsIdentifiers& GetIdentifiers() { return *parts.identifiers; }
    AnalyticsStatus& GetStatus() { return parts.sender->status; }
    const UUID& GetSessionUuid() const { return sessionUuid; }

    // Protect the data of children. SetAgeState() masks a child's IP address. SetRestrictedDeviceId() hides all other ids.
    using OptionalAge = std::optional<vn::analytics::event::AgeClass>;
    void SetAgeState(OptionalAge ageClass, OptionalAge previousAgeClass = {});
    void SetRestrictedDeviceId(const std::optional<std::string>& id, OptionalAge ageClass, OptionalAge previousAgeClass);
    void SetPushNotificationsRestricted(bool restricted) { isPushRestricted = restricted; }

    // Converts the player's position for PlayerState. The result doesn't reveal where the player is.
    vn::analytics::event::GeoDistanceEmbeddedPoint EmbedGeoDistancePoint(const Coordinate& coordinate);

private:
    struct ClientError {
        std::int64_t time;
        std::string message, stack;
    };

    // Sends an event to analytics, and returns its new id. FillHeader() sets the fields that all events have, such as the id of the
    // player, and `fill` sets the others. Both can throw, for example if the game can't provide a value. So they are called by
    // SendBytes(), which then logs the error, and doesn't send the event.
    template <class Record, class F>
    UUID SendEvent(Record& event, const F& fill) {
        static const std::string name = GetRecordName<Record>(), subject = GetSubject<Record>();
        const UUID uuid = event.header.eventUUID = UUID::Create();
        SendBytes({uuid, name, Record::schemaId, subject}, [&] {
            FillHeader(event.header);
            fill(event);
            LogEvent(name, [&] { return SerializeToJson(event); });
            return Serialize(event);
        });
        return uuid;
    }
    template <class Record>
    void FillGameData(Record& event);
    void FillHeader(vn::analytics::event::EventHeader& header);
    static void LogEvent(const std::string& name, const CommonSdk::LogText& json);
    void SendBytes(SentEvent event, const std::function<std::string()>& serialize);
    void AfterSending(const SentEvent& event);
    void NoteBalances(const SentEvent& event);
    void KeepClientError(const std::exception_ptr& error, const std::string& message);
    void SendClientErrors();

    void OnGameLoaded();
    void SendAppInit(vn::analytics::event::AppInitTimeline timeline);
    void SendBalances();
    void AppForeground();
    void AppBackground();
    void SendWithoutGameData(vn::analytics::event::AppBackgrounded& event);
    void CheckSession();
    template <class Record>
    void DescribeDevice(Record& event) const;

    const Parts parts;
    std::optional<AnalyticsGeoDistanceEmbedder> geoDistanceEmbedder;   // created on first use
    CommonSdk::Event<>::Token pausing = 0, resuming = 0;

    bool isAppInitialized = false, isPushRestricted = false;
    bool isPlaying = false;   // true if the game has loaded and is in the foreground
    UUID sessionUuid;
    // When the game last started or came to the foreground. From Clock::GetRealtime(), because the date can change after that.
    double foregroundSince = 0;
    std::optional<std::int64_t> backgroundedAt;
    bool mustBeginSession = true;   // lets CheckSession() begin a new session; true at first, because the game starts with one

    // The ids of ItemAction events, which contain the player's balances. Other events refer to them.
    std::optional<UUID> latestBalances;
    std::optional<UUID> balancesBeforeRound;   // when the last round (attempt at a level) started

    std::vector<ClientError> clientErrors;         // errors to report after the next event
    bool isSendingClientErrors = false;
};

// Adds an entry to a map, or replaces the entry with the same key.
template <class T>
void Put(vn::analytics::event::AvroMap<T>& map, std::string_view key, T value) {
    const auto found = std::ranges::find(map, key, &std::pair<std::string, T>::first);
    if (found == map.end()) {
        map.emplace_back(key, std::move(value));
    } else {
        found->second = std::move(value);
    }
}
template <class T>
void Put(std::optional<vn::analytics::event::AvroMap<T>>& map, std::string_view key, std::type_identity_t<T> value) {
    if (!map) map.emplace();
    Put(*map, key, std::move(value));
}

// --- Implementation

// Sets a required field. Throws if there is no value.
template <class T>
void Assign(T& field, std::optional<T> value) {
    if (!value) throw std::invalid_argument("missing value of type " + Engine::DemangleTypeName(typeid(T)));
    field = std::move(*value);
}
template <class T>
void Assign(std::optional<T>& field, std::optional<T> value) { field = std::move(value); }

// Sets all missing lists and maps of an event to empty ones, because the analytics server expects that.
template <class Record>
void FillInEmptyLists(Record& event) {
    Engine::ForEachField(event, []<class Field>(std::string_view, Field& field) {
        if constexpr (Engine::isOptional<Field>) {
            if constexpr (Engine::isList<typename Field::value_type>) {   // an AvroMap is a list of pairs
                if (!field) field.emplace();
            }
        }
    });
    if (!event.header.customData) event.header.customData.emplace();   // ForEachField() doesn't look into the header
}

// The game reports to analytics what the player does. Many events also describe the player, for example how much gold they have.
// This function sets those fields. `requires` asks whether this kind of event has a certain field. If a required value is unknown,
// Assign() throws, and the event isn't sent.
template <class Record>
void AnalyticsService::FillGameData(Record& event) {
    FillInEmptyLists(event);   // the server expects empty lists instead of missing ones
    if constexpr (requires { event.identifiers; }) Assign(event.identifiers, GetIdentifiers().GetIdentifiers());
    if constexpr (requires { event.preBalanceUUID; }) {
        // What the player had before this event is in an earlier event. Set the id of that one. The end of a round (an attempt at a
        // level) refers to what the player had before the round.
        constexpr bool isRoundEnd = std::same_as<Record, vn::analytics::event::RoundEnd>;
        Assign(event.preBalanceUUID, isRoundEnd ? balancesBeforeRound : latestBalances);
    }
    if constexpr (requires { event.balances; }) Assign(event.balances, parts.callbacks.gameBalances());
    if constexpr (requires { event.playerState; }) event.playerState = parts.callbacks.playerState();
    if constexpr (requires { event.advertisingId; }) event.advertisingId = GetIdentifiers().GetAdvertisingId();
    if constexpr (requires { event.openMethod; }) {   // says how the player has opened the game, for example from a notification
        event.openMethod = parts.callbacks.openMethod();
        event.openInfo = parts.callbacks.openInfo();
        event.pushNotificationToken = parts.callbacks.deviceToken();
    }
}

}  // namespace Vantor::AnalyticsSdk
