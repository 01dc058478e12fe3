#include "sdk/analytics/Collected.h"

#include <map>

namespace Vantor::AnalyticsSdk {
namespace {

Engine::Json ToJson(const avro_value_t& value) {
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

struct Schema {
    std::string name, text;
};

// Compiling the schemas of all events takes half a minute, so this is the only file that uses them.
const Schema& GetSchema(int id) {
    static const std::map<int, Schema> schemas = [] {
        std::map<int, Schema> all;
        ForEachEvent([&]<class T>(const T&) { all[T::schemaId] = {GetRecordName<T>(), AvroSchema::Get<T>()}; });
        return all;
    }();
    return schemas.at(id);
}

}  // namespace

AvroValue::AvroValue(const std::string& schemaText, const std::string& bytes) {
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

AvroValue::~AvroValue() {
    if (!values) return;
    avro_value_decref(&value);
    avro_value_iface_decref(values);
    avro_schema_decref(schema);
}

Engine::Json AvroValue::ToJson() const { return error.empty() ? AnalyticsSdk::ToJson(value) : Engine::Json(error); }

CollectedEvent ReadEvent(int schemaId, const std::string& bytes) {
    const Schema& schema = GetSchema(schemaId);
    return {schema.name, AvroValue(schema.text, bytes).ToJson()};
}

std::vector<CollectedEvent> ReadBox(const std::string& bytes) {
    std::vector<CollectedEvent> events;
    const Engine::Json box = AvroValue(AvroSchema::Get<vn::analytics::event::MessageBox>(), bytes).ToJson();
    for (auto& message : box.at("messages")) {
        events.push_back(ReadEvent(message.at("avroSchemaId").get<int>(), message.at("avroBytes").get<std::string>()));
    }
    return events;
}

}  // namespace Vantor::AnalyticsSdk
