#pragma once

#include "engine/core/JsonRecord.h"

namespace Vantor::CommonSdk {

// The defaults that an SDK may be tuned with: a record whose fields have the code's values, over which comes what the text
// "vn-settings/KEY.json" says. A mistake there throws, with its line.
void ReadPrefs(const std::string& key, const Engine::JsonType& type, void* prefs);

template <class T>
T ReadPrefs(const std::string& key) {
    T prefs;
    ReadPrefs(key, Engine::GetJsonType<T>(), &prefs);
    return prefs;
}

}  // namespace Vantor::CommonSdk
