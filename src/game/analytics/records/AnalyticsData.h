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

// A dictionary that keeps its entries in the order in which they were added. Lookups are linear, because there are at
// most 100 entries.
class AnalyticsDict {
public:
    struct Entry {
        std::string key;
        AnalyticsValue value;
    };

    AnalyticsValue& operator[](std::string_view key);   // adds the key if it is missing
    const AnalyticsValue* Find(std::string_view key) const;
    void RemoveBelow(std::string_view prefix);

    std::size_t GetCount() const { return entries.size(); }
    auto begin() const { return entries.begin(); }
    auto end() const { return entries.end(); }

private:
    std::vector<Entry> entries;
};

// The data of an event, as a flat dictionary that services can read. Each kind of record declares its keys once. The
// game then uses them like properties:
//
//     struct AnalyticsFocusData : AnalyticsData {
//         KEYED(bool, IsFocused, "focus.isFocused")   // declares GetIsFocused and SetIsFocused
//     };
//     analytics->FireApplicationFocused(AnalyticsFocusData().SetIsFocused(true));
//
// If a property is set to std::nullopt, its key stays in the dictionary without a value.
class AnalyticsData {
public:
    AnalyticsDict& GetDataDict() { return dataDict; }
    const AnalyticsDict& GetDataDict() const { return dataDict; }

    // T must be the type that was stored, or a std::optional of it. Otherwise this throws an exception, because nothing is
    // converted, not even an int to a double.
    template <class T>
    T GetValueOrDefault(std::string_view key) const;

    // Add all entries of `data`, with a prefix before their keys, such as "prefix.name" or "prefix.[0].name". In nested
    // JSON, each single value becomes an entry of its own, and is stored as text.
    void AddAnalyticsData(const Engine::Json& data, const std::string& prefix);
    void AddAnalyticsData(const AnalyticsData& data, const std::string& prefix);
    void AddAnalyticsData(std::span<const AnalyticsData> data, const std::string& prefix);
    void AddAnalyticsData(const std::map<std::string, std::string>& data, const std::string& prefix);
    void RemoveAnalyticsData(const std::string& prefix);

    void ExtendDataBy(const AnalyticsData& data);       // adds the entries of `data` without a prefix

private:
    AnalyticsDict dataDict;
};

// Declares an optional property of a record. Its getter and setter are templates, so that a file only compiles those
// that it uses.
#define KEYED(Type, Name, key)                                                                    \
    template <int = 0>                                                                            \
    std::optional<Type> Get##Name() const { return GetValueOrDefault<std::optional<Type>>(key); } \
    template <int = 0>                                                                            \
    auto& Set##Name(std::optional<Type> value) {                                                  \
        GetDataDict()[key] = std::move(value);                                                    \
        return *this;                                                                             \
    }

// Declares a property that returns 0 or false if it has no value.
#define KEYED_OR_ZERO(Type, Name, key)                              \
    template <int = 0>                                              \
    Type Get##Name() const { return GetValueOrDefault<Type>(key); } \
    template <int = 0>                                              \
    auto& Set##Name(std::optional<Type> value) {                    \
        GetDataDict()[key] = value;                                 \
        return *this;                                               \
    }

// Declares a property with an enum type. Services get the name of the enum value, not its number.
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

// A record whose keys all have the same prefix. Keys can also be created at runtime.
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

// A JSON document from a service. Each of its members becomes an entry. Nested objects and lists are stored as JSON text.
struct AnalyticsJsonData : AnalyticsData {
    AnalyticsJsonData(Engine::Json data, const std::string& prefix);

    const Engine::Json& GetData() const { return data; }
    bool IsReadable() const { return GetDataDict().GetCount() > 0; }

private:
    Engine::Json data;
};

// --- Implementation

// Finds out whether T is a std::optional. `Type` is T without the std::optional.
template <class T>
struct WithoutOptional {
    using Type = T;
    static constexpr bool isOptional = false;
};
template <class T>
struct WithoutOptional<std::optional<T>> {
    using Type = T;
    static constexpr bool isOptional = true;
};

[[noreturn]] void ThrowWrongType(std::string_view key, const std::type_info& wanted);

// Reads a value from an analytics record, for example the number of a level. Returns T() if there is no value. Throws if the value
// has another type.
template <class T>
T AnalyticsData::GetValueOrDefault(std::string_view key) const {
    using Type = typename WithoutOptional<T>::Type;
    const AnalyticsValue* value = dataDict.Find(key);
    if (!value) return {};
    const std::optional<Type> typedValue = value->template Get<Type>();
    const bool hasWrongType = !typedValue && !value->IsNull();
    // Some values are only meant for the analytics services. If the game reads them, this logs a warning, but still works.
    const bool isForServicesOnly = value->IsEntry();
    Assertions::Assert::IsTrue(!isForServicesOnly && !hasWrongType, key);
    if (typedValue) return *typedValue;
    // If T isn't a std::optional, null is read as 0, false or an empty text. Values that are only for services don't allow that.
    const bool acceptsNull = !isForServicesOnly || WithoutOptional<T>::isOptional;
    if (value->IsNull() && acceptsNull) return {};
    ThrowWrongType(key, typeid(T));
}

}  // namespace Corvex::AnalyticsDataDispatching
