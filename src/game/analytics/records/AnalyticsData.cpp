#include "game/analytics/records/AnalyticsData.h"

#include <algorithm>

#include <fmt/format.h>
#include <nlohmann/json.hpp>

#include "engine/core/Log.h"

namespace Corvex::AnalyticsDataDispatching {
namespace {

using Assertions::Assert;
using Engine::Json;

void CheckPrefix(const std::string& prefix) {
    Assert::IsFalse(prefix.find_first_not_of(" \t\r\n") == prefix.npos, "string.IsNullOrWhiteSpace(prefix)");
}

std::string MakeIndex(const std::string& prefix, std::size_t index) { return fmt::format("{}.[{}]", prefix, index); }

// Converts a single JSON value, which is neither an object nor a list, to text in the format for services.
std::string ToText(const Json& value) {
    switch (value.type()) {
        case Json::value_t::string: return value.get<std::string>();
        case Json::value_t::boolean: return AnalyticsValue(value.get<bool>()).ToText();
        case Json::value_t::number_float: return AnalyticsValue(value.get<double>()).ToText();
        case Json::value_t::null: return {};
        default: return value.dump();   // integers
    }
}

// Adds all single values of a JSON document to a dictionary. Their keys contain the way to them, such as "prefix.list.[0].name".
void Flatten(const Json& data, const std::string& prefix, AnalyticsDict& dictionary) {
    if (data.is_object()) {
        for (const auto& [name, member] : data.items()) Flatten(member, prefix + '.' + name, dictionary);
    } else if (data.is_array()) {
        for (std::size_t i = 0; i < data.size(); ++i) Flatten(data[i], MakeIndex(prefix, i), dictionary);
    } else {
        dictionary[prefix] = ToText(data);
    }
}

}  // namespace

AnalyticsValue& AnalyticsDict::operator[](std::string_view key) {
    const auto found = std::ranges::find(entries, key, &Entry::key);
    return found != entries.end() ? found->value : entries.emplace_back(std::string(key)).value;
}

const AnalyticsValue* AnalyticsDict::Find(std::string_view key) const {
    const auto found = std::ranges::find(entries, key, &Entry::key);
    return found != entries.end() ? &found->value : nullptr;
}

void AnalyticsDict::RemoveBelow(std::string_view prefix) {
    std::erase_if(entries, [=](const Entry& entry) {
        return entry.key.starts_with(prefix) && entry.key.substr(prefix.size()).starts_with('.');
    });
}

// Adds each single value of a JSON document as an entry of its own, with a key such as "prefix.name". A document that is null
// becomes a single entry without a value.
void AnalyticsData::AddAnalyticsData(const Json& data, const std::string& prefix) {
    CheckPrefix(prefix);
    if (data.is_null()) {
        dataDict[prefix] = {};   // Flatten() would add an empty text instead
    } else {
        Flatten(data, prefix, dataDict);
    }
}

void AnalyticsData::AddAnalyticsData(const AnalyticsData& data, const std::string& prefix) {
    CheckPrefix(prefix);
    for (const auto& [key, value] : data.dataDict) dataDict[prefix + '.' + key] = value;
}

void AnalyticsData::AddAnalyticsData(std::span<const AnalyticsData> data, const std::string& prefix) {
    CheckPrefix(prefix);
    Assert::IsFalse(data.empty(), "data.Length > 0");
    for (std::size_t i = 0; i < data.size(); ++i) AddAnalyticsData(data[i], MakeIndex(prefix, i));
}

void AnalyticsData::AddAnalyticsData(const std::map<std::string, std::string>& data, const std::string& prefix) {
    CheckPrefix(prefix);
    for (const auto& [key, text] : data) dataDict[prefix + '.' + key] = text;
}

void AnalyticsData::RemoveAnalyticsData(const std::string& prefix) {
    CheckPrefix(prefix);
    dataDict.RemoveBelow(prefix);
}

void AnalyticsData::ExtendDataBy(const AnalyticsData& data) {
    for (const auto& [key, value] : data.dataDict) dataDict[key] = value;
}

void ThrowWrongType(std::string_view key, const std::type_info& wanted) {
    throw std::runtime_error(fmt::format("the value of {} isn't a {}", key, Engine::DemangleTypeName(wanted)));
}

// Adds each member of the JSON object as an entry. Nested objects and lists become JSON text.
AnalyticsJsonData::AnalyticsJsonData(Json newData, const std::string& prefix) : data(std::move(newData)) {
    if (!data.is_object()) return;
    const bool isPrefixBlank = prefix.find_first_not_of(" \t\r\n") == prefix.npos;
    const std::string keyBegin = isPrefixBlank ? "" : prefix + '.';
    for (const auto& [name, member] : data.items()) {
        GetDataDict()[keyBegin + name] = member.is_structured() ? member.dump(2) : ToText(member);
    }
}

}  // namespace Corvex::AnalyticsDataDispatching
