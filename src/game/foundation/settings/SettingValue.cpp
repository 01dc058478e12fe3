#include <charconv>
#include <cmath>
#include <concepts>
#include <limits>
#include <stdexcept>

#include "engine/core/JsonRecord.h"
#include "engine/core/Strings.h"
#include "game/foundation/settings/Setting.h"

namespace Corvex {

using Engine::Json;
using Extension::JsonDataExtension;

namespace {

// Writes a value in the format of the saved data, which must stay the same. Numbers with a fraction have up to 7 digits (float) or
// 15 (double).
template <class T>
std::string ToText(const T& value) {
    if constexpr (std::same_as<T, std::string>) {
        return value;
    } else if constexpr (std::same_as<T, bool>) {
        return value ? "True" : "False";
    } else if constexpr (std::integral<T>) {
        return fmt::to_string(value);
    } else {
        constexpr int maxDigits = std::same_as<T, float> ? 7 : 15;
        return fmt::format("{:.{}G}", value, maxDigits);
    }
}

// Reads a number or a boolean from a saved text. Throws if the text is invalid, so that the setting keeps its value.
template <class T>
T Parse(const std::string& text) {
    std::string_view digits = Engine::Trim(text);
    if constexpr (std::same_as<T, bool>) {
        const std::string word = Engine::ToLower(digits);
        if (word == "true") return true;
        if (word == "false") return false;
        throw std::invalid_argument("not a boolean: " + text);
    } else {
        if (digits.starts_with('+')) digits.remove_prefix(1);
        T value;
        const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), value);
        if (error == std::errc::result_out_of_range) throw std::out_of_range("out of range: " + text);
        if (error != std::errc() || end != digits.data() + digits.size()) {
            throw std::invalid_argument("not a number: " + text);
        }
        return value;
    }
}

// Converts a number to the integer type T. Rounds fractions, and throws if the number is too large for the type.
template <class T, class From>
T ToWhole(From value) {
    if constexpr (std::floating_point<From>) {
        const double endOfRange = std::ldexp(1.0, std::numeric_limits<T>::digits);
        value = std::nearbyint(value);
        if (!(value >= -endOfRange && value < endOfRange)) throw std::out_of_range("out of range: " + ToText(value));
    } else if (!std::in_range<T>(std::int64_t(value))) {
        throw std::out_of_range("out of range: " + ToText(value));
    }
    return static_cast<T>(value);
}

// Converts a loaded value to the type of the setting. The server may send a number as a text, or the other way round.
template <class T>
T Convert(const JsonDataExtension::Value& value) {
    return std::visit([]<class From>(const From& from) -> T {
        if constexpr (std::same_as<T, std::string>) {
            return ToText(from);
        } else if constexpr (std::same_as<From, std::string>) {
            return Parse<T>(from);
        } else if constexpr (std::same_as<T, bool>) {
            return from != From();   // all numbers except 0 are true
        } else if constexpr (std::integral<T>) {
            return ToWhole<T>(from);
        } else {
            return static_cast<T>(from);
        }
    }, value);
}

// Like ==, but also true for two invalid numbers (NaN), which would otherwise count as a change each time.
template <class T>
bool AreEqual(const T& a, const T& b) {
    if constexpr (std::floating_point<T>) {
        if (std::isnan(a) && std::isnan(b)) return true;
    }
    return a == b;
}

}  // namespace

// Changes the value, and reports the change, so that it is saved. Does nothing if the value is the same.
template <class T>
void Setting<T>::SetValue(T newValue) {
    if (AreEqual(newValue, value)) return;
    value = std::move(newValue);
    OnChanged(*this);
}

template <class T>
bool Setting<T>::IsModified() const {
    return !AreEqual(value, defaultValue) || Setting<>::IsModified();
}

template <class T>
bool Setting<T>::IsModifiedLocally() const {
    return !AreEqual(value, defaultValue) || Setting<>::IsModifiedLocally();
}

template <class T>
void Setting<T>::Reset() {
    SetValue(defaultValue);
    Setting<>::Reset();
}

template <class T>
Json Setting<T>::GetJsonData() const {
    return Engine::ToJson(value);
}

template <class T>
void Setting<T>::SetFromJsonData(const Json& data) {
    Load(JsonDataExtension::GetValueObject(data));
}

template <class T>
void Setting<T>::SaveToDictionary(SettingTexts& texts) const {
    Setting<>::SaveToDictionary(texts);
    texts[GetStringIdentifier()] = ValueString();
}

// Takes over the saved text of this value, if there is one.
template <class T>
void Setting<T>::LoadFromDictionary(const SettingTexts& texts) {
    Setting<>::LoadFromDictionary(texts);   // values in a collection have a second setting: see InitAsPersistentEntry()
    const auto text = texts.find(GetStringIdentifier());
    if (text != texts.end()) Load(text->second);
}

template <class T>
std::string Setting<T>::ValueString() const {
    return ToText(value);
}

// Takes over a value from the saved data or from the server. If it is invalid, logs that and keeps the present value.
template <class T>
void Setting<T>::Load(const JsonDataExtension::Value& loaded) {
    Try([&] {
        T converted = Convert<T>(loaded);
        Check(converted);
        SetValue(std::move(converted));
    });
}

template class Setting<bool>;
template class Setting<int>;
template class Setting<std::int64_t>;
template class Setting<float>;
template class Setting<double>;
template class Setting<std::string>;

}  // namespace Corvex
