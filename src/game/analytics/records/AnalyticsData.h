#pragma once

#include <map>
#include <optional>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Json.h"
#include "game/analytics/records/AnalyticsValue.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex::AnalyticsDataDispatching {

// Values by their keys, in the order in which the keys came. There are a hundred at most, so finding one is a walk.
class AnalyticsDict {
public:
    struct Entry {
        std::string key;
        AnalyticsValue value;
    };

    AnalyticsValue& operator[](std::string_view key);   // adds what is missing
    const AnalyticsValue* Find(std::string_view key) const;
    void RemoveBelow(std::string_view prefix);

    std::size_t GetCount() const { return entries.size(); }
    auto begin() const { return entries.begin(); }
    auto end() const { return entries.end(); }

private:
    std::vector<Entry> entries;
};

// What an event tells: a flat dictionary, which services read whole. Each kind of record names its keys once, and code
// uses them as properties.
//
//     struct AnalyticsFocusData : AnalyticsData {
//         KEYED(bool, IsFocused, "focus.isFocused")   // declares GetIsFocused and SetIsFocused
//     };
//     analytics->FireApplicationFocused(AnalyticsFocusData().SetIsFocused(true));
//
// A property that was set to nothing leaves its key there, without a value.
class AnalyticsData {
public:
    AnalyticsDict& GetDataDict() { return dataDict; }
    const AnalyticsDict& GetDataDict() const { return dataDict; }

    // T is what was put in, or an optional of that: numbers aren't widened, and texts aren't parsed.
    template <class T>
    T GetValueOrDefault(std::string_view key) const;

    // Adds what the data holds under longer keys: "prefix.name", "prefix.[0].name". JSON comes as texts, to its leaves.
    void AddAnalyticsData(const Engine::Json& data, const std::string& prefix);
    void AddAnalyticsData(const AnalyticsData& data, const std::string& prefix);
    void AddAnalyticsData(std::span<const AnalyticsData> data, const std::string& prefix);
    void AddAnalyticsData(const std::map<std::string, std::string>& data, const std::string& prefix);
    void RemoveAnalyticsData(const std::string& prefix);

    void ExtendDataBy(const AnalyticsData& data);       // under the same keys

private:
    AnalyticsDict dataDict;
};

// The property of a record, which may have no value. All of these are templates, so that a file compiles only those that it calls.
#define KEYED(Type, Name, key)                                                                    \
    template <int = 0>                                                                            \
    std::optional<Type> Get##Name() const { return GetValueOrDefault<std::optional<Type>>(key); } \
    template <int = 0>                                                                            \
    auto& Set##Name(std::optional<Type> value) {                                                  \
        GetDataDict()[key] = std::move(value);                                                    \
        return *this;                                                                             \
    }

// One that reads as 0 or false where there is no value.
#define KEYED_OR_ZERO(Type, Name, key)                              \
    template <int = 0>                                              \
    Type Get##Name() const { return GetValueOrDefault<Type>(key); } \
    template <int = 0>                                              \
    auto& Set##Name(std::optional<Type> value) {                    \
        GetDataDict()[key] = value;                                 \
        return *this;                                               \
    }

// A member of an enumeration, of which services read the name as a text.
#define KEYED_NAME(Type, Name, key)                                                        \
    template <int = 0>                                                                     \
    std::optional<Type> Get##Name() const {                                                \
        const auto name = GetValueOrDefault<std::optional<std::string>>(key);              \
        return name ? Engine::FromName<Type>(*name) : std::nullopt;                        \
    }                                                                                      \
    template <int = 0>                                                                     \
    auto& Set##Name(std::optional<Type> value) {                                           \
        GetDataDict()[key] = value ? std::optional(Engine::ToName(*value)) : std::nullopt; \
        return *this;                                                                      \
    }

// A record whose keys begin alike, also those that are made while the game runs.
class PrefixedAnalyticsData : public AnalyticsData {
public:
    explicit PrefixedAnalyticsData(std::string prefix) : prefix(std::move(prefix)) {}

    template <class T>
    T Get(std::string_view key) const { return GetValueOrDefault<T>(MakeKey(key)); }
    void Set(std::string_view key, AnalyticsValue value) { GetDataDict()[MakeKey(key)] = std::move(value); }

private:
    std::string MakeKey(std::string_view key) const { return prefix + '.' + std::string(key); }

    std::string prefix;
};

// A JSON document as somebody sent it. Its members become entries: what is nested is written out.
struct AnalyticsJsonData : AnalyticsData {
    AnalyticsJsonData(Engine::Json data, const std::string& prefix);

    const Engine::Json& GetData() const { return data; }
    bool IsReadable() const { return GetDataDict().GetCount() > 0; }

private:
    Engine::Json data;
};

// ---

template <class T>
struct Held {
    using Type = T;
    static constexpr bool isOptional = false;
};
template <class T>
struct Held<std::optional<T>> {
    using Type = T;
    static constexpr bool isOptional = true;
};

[[noreturn]] void ThrowWrongType(std::string_view key, const std::type_info& wanted);

template <class T>
T AnalyticsData::GetValueOrDefault(std::string_view key) const {
    using Type = typename Held<T>::Type;
    const AnalyticsValue* value = dataDict.Find(key);
    if (!value) return {};
    const std::optional<Type> held = value->template Get<Type>();
    Assertions::Assert::IsTrue(!value->IsEntry() && (held || value->IsNull()), key);
    if (held) return *held;
    if (!value->IsNull() || (value->IsEntry() && !Held<T>::isOptional)) ThrowWrongType(key, typeid(T));
    return {};
}

}  // namespace Corvex::AnalyticsDataDispatching
