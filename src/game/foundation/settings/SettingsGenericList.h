#pragma once

#include "game/foundation/settings/JsonSetting.h"

namespace Corvex {

// A setting that contains a list of plain values, such as "[0,3]".
template <class T>
class SettingsGenericList : public JsonSetting<std::vector<T>> {
public:
    explicit SettingsGenericList(std::string name, const std::vector<T>& defaultValue = {})
        : JsonSetting<std::vector<T>>(std::move(name), defaultValue) {}

    const std::vector<T>& GetList() const { return this->GetParsedValue(); }
    void SetFromList(const std::vector<T>& list) { this->SetParsedValue(list); }
};

}  // namespace Corvex
