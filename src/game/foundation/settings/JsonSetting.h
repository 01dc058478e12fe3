#pragma once

#include <optional>

#include "game/foundation/extensions/JsonExtension.h"
#include "game/foundation/settings/Setting.h"

namespace Corvex {

// A setting that stores a value of any type as JSON text, for example a list. Invalid texts are rejected when they are loaded.
template <class T>
class JsonSetting : public Setting<std::string> {
public:
    JsonSetting(std::string name, const T& defaultValue) : Setting(std::move(name), ToText(defaultValue)) {}

    const T& GetParsedValue() const;
    void SetParsedValue(const T& parsed) { SetValue(ToText(parsed)); }

protected:
    void Check(const std::string& loaded) const override { Parse(loaded); }

private:
    static std::string ToText(const T& parsed);
    static T Parse(const std::string& text);

    mutable std::optional<T> cached;
    mutable std::string cachedText;
};

// Keep these definitions outside of the class. Otherwise they would be inline, and each file would compile them again
// despite the `extern template` declarations below.

// Returns the value that the text contains. Only parses the text if it has changed since the last call.
template <class T>
const T& JsonSetting<T>::GetParsedValue() const {
    if (!cached || cachedText != GetValue()) {
        cached = Parse(GetValue());
        cachedText = GetValue();
    }
    return *cached;
}

template <class T>
std::string JsonSetting<T>::ToText(const T& parsed) {
    return Extension::JsonExtension::ToText(Engine::ToJson(parsed));
}

template <class T>
T JsonSetting<T>::Parse(const std::string& text) {
    return Engine::FromJson<T>(Extension::JsonExtension::Parse(text));
}

extern template class JsonSetting<std::vector<bool>>;
extern template class JsonSetting<std::vector<int>>;
extern template class JsonSetting<std::vector<std::int64_t>>;
extern template class JsonSetting<std::vector<std::string>>;

}  // namespace Corvex
