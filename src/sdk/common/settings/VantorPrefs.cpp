#include "sdk/common/settings/VantorPrefs.h"

#include "engine/core/AuthoredJson.h"
#include "engine/platform/Resources.h"

namespace Vantor::CommonSdk {

// Reads the settings of an SDK from its file, if there is one. `prefs` points to a record of this type.
void ReadPrefs(const std::string& key, const Engine::JsonType& type, void* prefs) {
    const std::string file = "vn-settings/" + key + ".json";
    const auto text = Engine::Resources::ReadText(file);
    if (!text) return;
    Engine::AuthoredJson authored;
    authored.Read(file, *text);
    type.Check(authored.Get(), "", [&](const std::string& path, const std::string& mistake) {
        // Ignore unknown fields, because the file can belong to another version.
        if (mistake != Engine::JsonRecord::unknownKey) authored.Report(path, mistake);
    });
    if (!authored.GetMistakes().empty()) throw Engine::JsonError(authored.GetMistakes().front());
    type.Read(authored.Get(), prefs);
}

}  // namespace Vantor::CommonSdk
