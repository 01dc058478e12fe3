#pragma once

#include <avro.h>

#include <map>

#include "sdk/analytics/AnalyticsSerializer.h"
#include "sdk/analytics/events/AdProcess.h"
#include "sdk/analytics/events/Ads.h"
#include "sdk/analytics/events/App.h"
#include "sdk/analytics/events/Collector.h"
#include "sdk/analytics/events/Crm.h"
#include "sdk/analytics/events/DeepLinks.h"
#include "sdk/analytics/events/Diagnostics.h"
#include "sdk/analytics/events/Identity.h"
#include "sdk/analytics/events/MessageBox.h"
#include "sdk/analytics/events/Progress.h"
#include "sdk/analytics/events/Pvp.h"
#include "sdk/analytics/events/Rounds.h"
#include "sdk/analytics/events/Social.h"
#include "sdk/analytics/events/Transactions.h"
#include "sdk/analytics/events/UniqueItems.h"

namespace Vantor::AnalyticsSdk {

// Gives an empty one of each record that the collector knows by an id.
template <class F>
void ForEachEvent(const F& use) {
    using namespace vn::analytics::event;
    const auto useAll = [&]<class... Record>() { (use(Record()), ...); };
    useAll.template operator()<
        AbTestGroup, AdClick, AdImpression, AdProcess, AdjustEvent, AgeGateResult, AnalyticsClientError, AppAd,
        AppBackgrounded, AppError, AppForegroundedAndInit, AppInit, AppPopup, AppSettings, AppleAdTrackingTransparency,
        AppleSkAdNetwork, AppleSubscriptionNotification, ChatSession, ClubGiftRequestLifecycle, ClubLifecycle,
        Compliance, ConsentManagement, CrmActionComplete, CrmActionStart, CrmTriggerCheck, DeepLink, GameCustom,
        GameInteraction, GameLogin, GameLowPerformance, GameProgress, GameRate, GameTutorial, GoogleSubscription,
        GroupsAssigned, Inbox, Install, ItemAction, MessageBox, NetworkProbe, OpenPush, PlayerAuthentication,
        PvpFinalResult, PvpJoinGroup, PvpMigrate, PvpReward, PvpUpdateScore, RoundEnd, RoundStart, SendPush,
        SocialConnect, TestEvent, Transaction, UniversalDecoder, UpiGameplayEpisode, UpiInventory, UpiManage,
        UpiPvpPlayer, VnidFlow, Webhook>();
}

// Bytes as somebody reads them who knows nothing but their schema.
class AvroValue {
public:
    AvroValue(const std::string& schemaText, const std::string& bytes) {
        if (avro_schema_from_json_length(schemaText.data(), schemaText.size(), &schema)) {
            error = avro_strerror();
            return;
        }
        values = avro_generic_class_from_schema(schema);
        avro_generic_value_new(values, &value);
        avro_reader_t reader = avro_reader_memory(bytes.data(), static_cast<std::int64_t>(bytes.size()));
        if (avro_value_read(reader, &value)) error = avro_strerror();
        avro_reader_free(reader);
    }
    ~AvroValue() {
        if (!values) return;
        avro_value_decref(&value);
        avro_value_iface_decref(values);
        avro_schema_decref(schema);
    }
    AvroValue(const AvroValue&) = delete;
    AvroValue& operator=(const AvroValue&) = delete;

    Engine::Json ToJson() const { return error.empty() ? ToJson(value) : Engine::Json(error); }

    avro_value_t value = {};
    std::string error;

private:
    static Engine::Json ToJson(const avro_value_t& value) {
        Engine::Json json;
        const char* name = nullptr;
        std::size_t size = 0;
        avro_value_t part;
        switch (avro_value_get_type(&value)) {
            case AVRO_STRING: avro_value_get_string(&value, &name, &size); return name;
            case AVRO_INT32: { std::int32_t number = 0; avro_value_get_int(&value, &number); return number; }
            case AVRO_INT64: { std::int64_t number = 0; avro_value_get_long(&value, &number); return number; }
            case AVRO_FLOAT: { float number = 0; avro_value_get_float(&value, &number); return number; }
            case AVRO_DOUBLE: { double number = 0; avro_value_get_double(&value, &number); return number; }
            case AVRO_BOOLEAN: { int flag = 0; avro_value_get_boolean(&value, &flag); return flag != 0; }
            case AVRO_ENUM: {
                int position = 0;
                avro_value_get_enum(&value, &position);
                return avro_schema_enum_get(avro_value_get_schema(&value), position);
            }
            case AVRO_BYTES: {
                const void* data = nullptr;
                avro_value_get_bytes(&value, &data, &size);
                return std::string(static_cast<const char*>(data), size);
            }
            case AVRO_FIXED: {
                const void* data = nullptr;
                avro_value_get_fixed(&value, &data, &size);
                std::string digits;
                for (std::size_t i = 0; i < size; ++i) digits += fmt::format("{:02X}", static_cast<const std::uint8_t*>(data)[i]);
                return digits;
            }
            case AVRO_UNION: avro_value_get_current_branch(&value, &part); return ToJson(part);
            case AVRO_ARRAY: json = Engine::Json::array(); break;
            case AVRO_MAP: case AVRO_RECORD: json = Engine::Json::object(); break;
            default: return json;
        }
        avro_value_get_size(&value, &size);
        for (std::size_t i = 0; i < size; ++i) {
            avro_value_get_by_index(&value, i, &part, &name);
            if (json.is_array()) json.push_back(ToJson(part));
            if (json.is_object()) json[name] = ToJson(part);
        }
        return json;
    }

    avro_schema_t schema = nullptr;
    avro_value_iface_t* values = nullptr;
};

struct CollectedEvent {
    std::string name;      // "RoundEnd"
    Engine::Json fields;
};

// An event as the collector finds it.
inline CollectedEvent ReadEvent(int schemaId, const std::string& bytes) {
    struct Schema {
        std::string name, text;
    };
    static const std::map<int, Schema> schemas = [] {
        std::map<int, Schema> all;
        ForEachEvent([&]<class T>(const T&) { all[T::schemaId] = {GetRecordName<T>(), AvroSchema::Get<T>()}; });
        return all;
    }();
    const Schema& schema = schemas.at(schemaId);
    return {schema.name, AvroValue(schema.text, bytes).ToJson()};
}

inline std::vector<CollectedEvent> ReadBox(const std::string& bytes) {
    std::vector<CollectedEvent> events;
    const Engine::Json box = AvroValue(AvroSchema::Get<vn::analytics::event::MessageBox>(), bytes).ToJson();
    for (auto& message : box.at("messages")) {
        events.push_back(ReadEvent(message.at("avroSchemaId").get<int>(), message.at("avroBytes").get<std::string>()));
    }
    return events;
}

}  // namespace Vantor::AnalyticsSdk
