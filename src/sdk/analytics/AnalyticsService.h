#pragma once

#include "sdk/analytics/AnalyticsIdentifiers.h"
#include "sdk/analytics/AnalyticsSender.h"
#include "sdk/analytics/AnalyticsSerializer.h"
#include "sdk/analytics/events/Identity.h"
#include "sdk/analytics/geo/AnalyticsGeoDistanceEmbedder.h"
#include "sdk/common/context/LibraryBuildInfo.h"
#include "sdk/common/executor/ICommonAppBehavior.h"
#include "sdk/common/platform/TimeFunctions.h"

namespace Vantor::AnalyticsSdk {

// Tells the maker's collector what happens. An event is a record, which its sender fills with what he knows; what all events
// share, and how the player stands, is added here:
//
//     RoundStart start{.roundUUID = round};
//     Put(start.header.customData, "level.id", "12");
//     AnalyticsService::GetService().Send(start);
//
// It counts sessions, too: one ends when the player has been away for two minutes. No error in here reaches the game.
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

    static void Init(std::shared_ptr<AnalyticsSettings> settings, AnalyticsCallbacks callbacks);   // once for each living scope
    static AnalyticsService& GetService();                                                         // throws before Init

    explicit AnalyticsService(const Parts& parts);
    ~AnalyticsService();
    void Start();

    void AppInitialized();   // the game has loaded

    // Fills the event, and hands it on, also to the disk. An event goes out once: if it has its id already, it is not sent
    // again. The id comes back in any case.
    template <class Record>
    UUID Send(Record& event) {
        if (!event.header.eventUUID.IsEmpty()) return event.header.eventUUID;
        return SendEvent(event, [this](Record& record) { Fill(record); });
    }
    template <class Record>
    UUID Send(Record&& event) { return Send(event); }

    void Flush() { parts.sender->PrepareMessageBox(true); }

    // With each event that goes out.
    Engine::Event<const SentEvent&> onEventSent;

    AnalyticsIdentifiers& GetIdentifiers() { return *parts.identifiers; }
    AnalyticsStatus& GetStatus() { return parts.sender->status; }
    const UUID& GetSessionUuid() const { return sessionUuid; }

    // Children are reported without what could find them.
    using OptionalAge = std::optional<vn::analytics::event::AgeClass>;
    void SetAgeState(OptionalAge ageClass, OptionalAge previousAgeClass = {});
    void SetRestrictedDeviceId(const std::optional<std::string>& id, OptionalAge ageClass, OptionalAge previousAgeClass);
    void SetPushNotificationsRestricted(bool restricted) { isPushRestricted = restricted; }

    // Where a player is, compared with others, for his PlayerState.
    vn::analytics::event::GeoDistanceEmbeddedPoint EmbedGeoDistancePoint(const Coordinate& coordinate);

private:
    struct ClientError {
        std::int64_t time;
        std::string message, stack;
    };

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
    void Fill(Record& event);
    void FillHeader(vn::analytics::event::EventHeader& header);
    static void LogEvent(const std::string& name, const CommonSdk::LogText& json);
    void SendBytes(SentEvent event, const std::function<std::string()>& serialize);
    void Follow(const SentEvent& event);
    void SendClientErrors();

    void Initialize();
    void AppForeground();
    void AppBackground();
    void CheckSession();
    template <class Record>
    void DescribeDevice(Record& event) const;

    const Parts parts;
    std::optional<AnalyticsGeoDistanceEmbedder> geoDistanceEmbedder;   // once it is used
    CommonSdk::Event<>::Token pausing = 0, resuming = 0;

    bool isAppInitialized = false, isBackgrounded = true, isPushRestricted = false;
    UUID sessionUuid;
    double sessionStart = 0;                       // real time: the date may be put right while it lasts
    std::optional<std::int64_t> backgroundedAt;
    bool mustBeginSession = true;

    std::optional<UUID> lastItemAction;            // when the player's goods were last told
    std::optional<UUID> lastItemActionBeforeRoundStart;

    std::vector<ClientError> clientErrors;         // to be told with the next event
    bool isSendingClientErrors = false;
};

// Adds an entry to a map of an event, or replaces it.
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

// ---

// A field that an event can't do without.
template <class T>
void Assign(T& field, std::optional<T> value) {
    if (!value) throw std::invalid_argument("no " + Engine::DemangleTypeName(typeid(T)) + " is known");
    field = std::move(*value);
}
template <class T>
void Assign(std::optional<T>& field, std::optional<T> value) { field = std::move(value); }

template <class Record>
void AnalyticsService::Fill(Record& event) {
    // Lists and maps that nobody filled are sent as empty ones.
    Engine::ForEachField(event, []<class Field>(std::string_view, Field& field) {
        if constexpr (Engine::isOptional<Field>) {
            if constexpr (Engine::isList<typename Field::value_type>) {
                if (!field) field.emplace();
            }
        }
    });
    if (!event.header.customData) event.header.customData.emplace();

    if constexpr (requires { event.identifiers; }) Assign(event.identifiers, GetIdentifiers().GetIdentifiers());
    if constexpr (requires { event.preBalanceUUID; }) {
        const bool isRound = requires { event.roundDurationMs; };
        Assign(event.preBalanceUUID, isRound ? lastItemActionBeforeRoundStart : lastItemAction);
    }
    if constexpr (requires { event.balances; }) Assign(event.balances, parts.callbacks.gameBalances());
    if constexpr (requires { event.playerState; }) event.playerState = parts.callbacks.playerState();
    if constexpr (requires { event.advertisingId; }) event.advertisingId = GetIdentifiers().GetAdvertisingId();
    if constexpr (requires { event.openMethod; }) {
        event.openMethod = parts.callbacks.openMethod();
        event.openInfo = parts.callbacks.openInfo();
        event.pushNotificationToken = parts.callbacks.deviceToken();
    }
}

}  // namespace Vantor::AnalyticsSdk
