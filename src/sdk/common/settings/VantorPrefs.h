#pragma once

#include "engine/core/JsonRecord.h"

namespace Vantor::CommonSdk {

// Reads the settings of an SDK from "vn-settings/KEY.json". Fields that aren't in the file keep their default values.
// Throws an error with the line number if the file is invalid.
void ReadPrefs(const std::string& key, const Engine::JsonType& type, void* prefs);

// Returns the settings of an SDK as a record, for example `ReadPrefs<AuthPrefs>("auth")`.
template <class T>
T ReadPrefs(const std::string& key) {
    T prefs;
    ReadPrefs(key, Engine::GetJsonType<T>(), &prefs);
    return prefs;
}

}  // namespace Vantor::CommonSdk
