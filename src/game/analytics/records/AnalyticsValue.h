#pragma once

#include <cmath>
#include <concepts>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <variant>

#include "engine/core/Enum.h"
#include "sdk/analytics/EventTypes.h"

namespace Corvex::AnalyticsDataDispatching {

// A decimal number that keeps its trailing zeros: 4.990 is stored as 4.990, not as 4.99.
struct Decimal {
    std::int64_t digits = 0;   // all digits, without the decimal point
    int scale = 0;             // number of digits after the decimal point
    double ToDouble() const { return static_cast<double>(digits) / std::pow(10, scale); }
    bool operator==(const Decimal&) const = default;
};

// Marks a value whose key has no getter. It's only meant for services. The game can read it with GetValueOrDefault(), but
// this logs a warning.
template <class T>
struct AnalyticsDataEntry {
    T value;
};

// The value of an entry, for example a string, a number or an enum value. It can also be null. It keeps the exact type
// that was stored.
class AnalyticsValue {
public:
    AnalyticsValue();
    AnalyticsValue(const AnalyticsValue&);
    AnalyticsValue(AnalyticsValue&&) noexcept;
    AnalyticsValue& operator=(const AnalyticsValue&);
    AnalyticsValue& operator=(AnalyticsValue&&) noexcept;
    ~AnalyticsValue();
    template <class T>
    AnalyticsValue(T newValue);
    template <class T>
    AnalyticsValue(std::optional<T> newValue);
    template <class T>
    AnalyticsValue(AnalyticsDataEntry<T> entry) : AnalyticsValue(std::move(entry.value)) { isEntry = true; }

    bool IsNull() const { return value.index() == 0; }
    bool IsEntry() const { return isEntry; }
    template <class T>
    std::optional<T> Get() const;   // empty if the value has another type

    std::string ToText() const;     // in the format for services: "True", "0.5" or "Gold"; empty for null

private:
    struct EnumMember {
        std::int64_t value;
        const Engine::EnumNames& (*getNames)();   // each enum has its own function, so this identifies the type
    };
    struct Writer;

    using Variant = std::variant<std::monostate, std::string, bool, std::int32_t, std::int64_t, float, double, Decimal,
                                 EnumMember, vn::analytics::event::UUID, vn::analytics::event::Identifier>;
    Variant value;
    bool isEntry = false;
};

// --- Implementation

// Stores a value with its exact type. Texts of all types become a std::string.
template <class T>
AnalyticsValue::AnalyticsValue(T newValue) {
    if constexpr (std::is_enum_v<T>) {
        value = EnumMember{static_cast<std::int64_t>(newValue), &Engine::GetPlainEnumNames<T>};
    } else if constexpr (std::convertible_to<T, std::string_view>) {
        value = std::string(std::move(newValue));
    } else {
        value.emplace<T>(std::move(newValue));
    }
}

template <class T>
AnalyticsValue::AnalyticsValue(std::optional<T> newValue) {
    if (newValue) *this = AnalyticsValue(*std::move(newValue));
}

// Returns the value if it was stored as a T. Nothing is converted, not even an int to a double.
template <class T>
std::optional<T> AnalyticsValue::Get() const {
    if constexpr (std::is_enum_v<T>) {
        const auto* member = std::get_if<EnumMember>(&value);
        const bool isSameEnum = member && member->getNames == &Engine::GetPlainEnumNames<T>;   // each enum has its own function
        if (!isSameEnum) return {};
        return static_cast<T>(member->value);
    } else {
        const T* typedValue = std::get_if<T>(&value);
        return typedValue ? std::optional(*typedValue) : std::nullopt;
    }
}

}  // namespace Corvex::AnalyticsDataDispatching
