#pragma once

#include <cstring>
#include <set>

#include "engine/core/JsonType.h"
#include "engine/core/Log.h"
#include "sdk/analytics/EventTypes.h"
#include "sdk/analytics/events/AvroTypes.h"

// Writes event records in Avro's binary format, or as JSON for logs. A record is a plain struct, whose fields must be
// in the order of the collector's schema. To add an event, write a struct with the collector's `schemaId` for it.
namespace Vantor::AnalyticsSdk {

template <class T>
constexpr bool isFixed = std::same_as<T, vn::analytics::event::UUID> || std::same_as<T, vn::analytics::event::TestUUID>;
template <class T>
constexpr bool isAvroMap = false;
template <class T>
constexpr bool isAvroMap<vn::analytics::event::AvroMap<T>> = true;
// True for EventHeader. Its fields are written as if they belonged to the event itself.
template <class T>
constexpr bool isHeader = requires(T record) { record.eventUUID, record.sessionUUID; };

template <class T>
std::string GetRecordName() {
    const std::string name = Engine::DemangleTypeName(typeid(T));
    return name.substr(name.rfind(':') + 1);
}

// Returns the text that tells the collector the type of an event.
template <class Record>
std::string GetSubject() {
    const char* kind = requires { Record::isContainer; } ? "AnalyticsEventContainer." : "AnalyticsEvent.";
    return kind + GetRecordName<Record>() + "-value";
}

class AvroWriter {
public:
    std::string bytes;

    // Appends an analytics event, or a value of one of its fields, in the binary format Avro. This format contains only the values,
    // one after the other. The server knows their names and types from the schema of the event.
    template <class T>
    void Write(const T& value) {
        if constexpr (std::same_as<T, std::monostate>) {   // null takes no bytes
        } else if constexpr (std::same_as<T, bool>) {
            bytes += static_cast<char>(value);
        } else if constexpr (std::integral<T> || std::is_enum_v<T>) {
            WriteNumber(static_cast<std::int64_t>(value));
        } else if constexpr (std::floating_point<T>) {
            Append(&value, sizeof value);
        } else if constexpr (std::same_as<T, std::string>) {
            WriteNumber(static_cast<std::int64_t>(value.size()));
            bytes += value;
        } else if constexpr (std::same_as<T, vn::analytics::event::AvroBytes>) {
            Write(value.bytes);
        } else if constexpr (isFixed<T>) {   // all values of T have the same size, so it isn't written
            Append(value.bytes.data(), value.bytes.size());
        } else if constexpr (Engine::isOptional<T>) {
            WriteNumber(value.has_value() ? 1 : 0);
            if (value) Write(*value);
        } else if constexpr (Engine::isList<T>) {
            WriteList(value);
        } else {   // a record with several fields
            Engine::ForEachField(value, [this](std::string_view, const auto& field) { this->Write(field); });
        }
    }

private:
    // Appends a list or a map. Avro divides them into blocks, which begin with the number of their items. Here, one block contains
    // all items. An empty block marks the end.
    template <class List>
    void WriteList(const List& list) {
        if (!list.empty()) WriteNumber(static_cast<std::int64_t>(list.size()));
        for (auto& item : list) WriteItem(item);
        WriteNumber(0);
    }
    template <class T>
    void WriteItem(const T& item) { Write(item); }
    template <class T>
    void WriteItem(const std::pair<std::string, T>& entry) {
        Write(entry.first);
        Write(entry.second);
    }
    void Append(const void* data, std::size_t size) { bytes.append(static_cast<const char*>(data), size); }
    void WriteNumber(std::int64_t number) {   // zigzag encoding: numbers near 0 need few bytes, even if negative
        auto rest = static_cast<std::uint64_t>(number) << 1 ^ static_cast<std::uint64_t>(number >> 63);
        for (; rest > 0x7F; rest >>= 7) bytes += static_cast<char>(rest | 0x80);
        bytes += static_cast<char>(rest);
    }
};

// Returns a record in Avro's binary format.
template <class Record>
std::string Serialize(const Record& record) {
    AvroWriter writer;
    writer.Write(record);
    return std::move(writer.bytes);
}

// Creates the Avro schema of a record. Each type is described where it first occurs, and only referred to by name after that.
class AvroSchema {
public:
    template <class Record>
    static const std::string& Get() {
        static const std::string text = AvroSchema().Describe<Record>().dump();
        return text;
    }

private:
    using Json = Engine::Json;

    // Analytics events are sent in the binary format Avro, which contains no names and types. The server reads them with a schema,
    // which describes the types in JSON. This returns the schema of T: an event, or the type of a field.
    template <class T>
    Json Describe() {
        if constexpr (std::same_as<T, std::monostate>) {
            return "null";
        } else if constexpr (std::same_as<T, bool>) {
            return "boolean";
        } else if constexpr (std::integral<T>) {
            return sizeof(T) == 8 ? "long" : "int";
        } else if constexpr (std::floating_point<T>) {
            return sizeof(T) == 8 ? "double" : "float";
        } else if constexpr (std::same_as<T, std::string>) {
            return "string";
        } else if constexpr (std::same_as<T, vn::analytics::event::AvroBytes>) {
            return "bytes";
        } else if constexpr (Engine::isOptional<T>) {
            return Json::array({"null", Describe<typename T::value_type>()});   // either null or a value
        } else if constexpr (isAvroMap<T>) {   // the keys of maps are always texts
            return Json::object({{"type", "map"}, {"values", Describe<typename T::value_type::second_type>()}});
        } else if constexpr (Engine::isList<T>) {
            return Json::object({{"type", "array"}, {"items", Describe<typename T::value_type>()}});
        } else {   // an enum, a record with several fields, or a type of fixed size
            return DescribeNamed<T>();
        }
    }

    // The server reads analytics events with a schema, which describes their types in JSON. This returns the part of it for T: an
    // event or another record, an enum, or a type of fixed size. These types have names. A schema describes each of them only once,
    // and then refers to it by its name.
    template <class T>
    Json DescribeNamed() {
        const std::string name = GetRecordName<T>();
        const bool isNew = describedTypes.insert(name).second;
        if (!isNew) return name;
        Json type;
        type["type"] = std::is_enum_v<T> ? "enum" : isFixed<T> ? "fixed" : "record";
        type["name"] = name;
        type["namespace"] = "vn.analytics.event";
        // The "subject" tells the server the type of an event. The records of the packet in which events are sent (`isContainer`)
        // have a subject, too. Other records are only parts of events, and don't need it.
        constexpr bool hasSubject = requires { T::schemaId; } || requires { T::isContainer; };
        if constexpr (hasSubject) type["subject"] = GetSubject<T>();
        if constexpr (requires { T::isInternal; }) type["sdk-internal"] = "true";   // not created by the game itself
        if constexpr (std::is_enum_v<T>) {
            for (auto& [value, symbol] : Engine::GetEnumNames<T>()) type["symbols"].push_back(symbol);
        } else if constexpr (isFixed<T>) {
            type["size"] = sizeof(T::bytes);
        } else {
            type["fields"] = Json::array();
            AddFields<T>(type["fields"]);
        }
        return type;
    }

    // The server needs the names and types of all fields to read an event. Adds those of a record to `fields`. The header's fields
    // are added as if they belonged to the event itself.
    template <class T>
    void AddFields(Json& fields) {
        const T record{};   // ForEachField() needs an object, although only names and types matter here
        Engine::ForEachField(record, [&]<class Field>(std::string_view fieldName, const Field&) {
            if constexpr (isHeader<Field>) {
                AddFields<Field>(fields);
            } else {
                fields.push_back(Json::object({{"name", fieldName}, {"type", Describe<Field>()}}));
            }
        });
    }

    std::set<std::string> describedTypes;
};

// Fields that are masked in logs, because others could use them to impersonate the player or repeat their purchases.
constexpr std::string_view secretFields[] = {"pushNotificationToken", "receipt", "signature", "signedRequest", "purchaseId",
                                             "password", "userEmail"};

// Converts an analytics event, or a value of one of its fields, to JSON for the log. Fields with secrets become "***".
template <class T>
Engine::Json ToReadable(const T& value) {
    using Engine::Json;
    if constexpr (std::same_as<T, std::monostate>) {
        return nullptr;
    } else if constexpr (std::is_enum_v<T>) {
        return Engine::ToName(value);
    } else if constexpr (std::is_arithmetic_v<T> || std::same_as<T, std::string>) {
        return value;
    } else if constexpr (std::same_as<T, vn::analytics::event::UUID>) {
        return value.ToString();
    } else if constexpr (isFixed<T> || std::same_as<T, vn::analytics::event::AvroBytes>) {
        return fmt::format("{} bytes", std::size(value.bytes));
    } else if constexpr (Engine::isOptional<T>) {
        return value ? ToReadable(*value) : Json();
    } else if constexpr (isAvroMap<T>) {
        Json json = Json::object();
        for (auto& [key, item] : value) json[key] = ToReadable(item);
        return json;
    } else if constexpr (Engine::isList<T>) {
        Json json = Json::array();
        for (auto& item : value) json.push_back(ToReadable(item));
        return json;
    } else {   // an event, or another record with several fields
        Json json = Json::object();
        Engine::ForEachField(value, [&]<class Field>(std::string_view name, const Field& field) {
            if constexpr (isHeader<Field>) {
                json.update(ToReadable(field));   // adds the header's fields as if they belonged to the event itself
            } else {
                const bool isSecret = std::ranges::find(secretFields, name) != std::end(secretFields);
                json[std::string(name)] = isSecret ? Engine::Json("***") : ToReadable(field);
            }
        });
        return json;
    }
}

template <class Record>
std::string SerializeToJson(const Record& record) {
    return ToReadable(record).dump(2, ' ', false, Engine::Json::error_handler_t::replace);
}

}  // namespace Vantor::AnalyticsSdk
