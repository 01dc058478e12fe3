#include "game/config/documents/GameConfiguration.h"

#include <set>
#include <stdexcept>

#include <fmt/format.h>

#include "engine/platform/Platform.h"
#include "engine/scene/World.h"
#include "game/config/documents/Encryption.h"
#include "game/config/documents/Faults.h"
#include "game/foundation/logging/Logger.h"

namespace Corvex {

template class BaseConfiguration<GameConfigurationWrapper>;

namespace {

using Engine::Json;

std::string GetId(const Json& row) { return row.contains("id") ? row["id"].dump() : std::string(); }

// Copies the calendar of the last document from the server into the new one, with the bundles, products and segmentation rules that
// it needs.
void CopyCalendar(const Json& lastDocument, Json& document) {
    for (const char* list : {"events", "microEvents", "offers", "tournaments"}) {
        if (lastDocument.contains(list)) document[list] = lastDocument[list];
    }
    for (const char* path : {"/bundles", "/products", "/core/segmentations"}) {
        const Json::json_pointer list(path);
        std::set<std::string> knownIds;
        for (const Json& row : document[list]) knownIds.insert(GetId(row));
        for (const Json& row : lastDocument.value(list, Json::array())) {
            const bool isMissing = knownIds.insert(GetId(row)).second;
            if (isMissing) document[list].push_back(row);
        }
    }
}

// Players may still have to get gifts that they have earned with the last document. So adds the bundles that the new document lacks,
// except those that are for sale.
void KeepGifts(const std::vector<Bundle>& lastBundles, std::vector<Bundle>& bundles) {
    std::set<std::string> knownIds;
    for (const Bundle& bundle : bundles) knownIds.insert(bundle.id);
    for (const Bundle& bundle : lastBundles) {
        const bool isForSale = !bundle.productId.empty();
        if (!isForSale && !knownIds.contains(bundle.id)) bundles.push_back(bundle);
    }
}

}  // namespace

// Loads the configuration that is included in the game. Without it, the game can't run at all.
void GameConfiguration::LoadBaseConfig() {
    auto json = Encryption::GetCheckedJsonData("gameConfiguration");
    if (json) (*json)["isBuiltIn"] = true;   // distinguishes the saved document from one that the backend has sent
    BaseConfiguration::UpdateContent(json ? json->dump() : "null");
    if (configuration) return;
    Engine::World::Get().Quit();
    throw std::runtime_error("Failed to load base config");
}

// Called when a new version of the game starts for the first time. Each version contains a configuration with prices, rules and a
// calendar of events. But only the backend knows which events are running now. So until the backend responds, the game uses the new
// configuration with the calendar that the backend has sent to the old version.
void GameConfiguration::LoadAfterUpdate() {
    const Json oldDocument = Json::parse(cache.Read(), nullptr, /*allow_exceptions=*/false);   // what the old version used last
    auto newDocument = Encryption::GetCheckedJsonData("gameConfiguration");
    const bool isOldFromBackend = oldDocument.is_object() && oldDocument.value("isBuiltIn", Json()) != true;
    if (newDocument && isOldFromBackend) {
        CopyCalendar(oldDocument, *newDocument);
        BaseConfiguration::UpdateContent(newDocument->dump());   // sets `configuration`, unless the old calendar causes an error
    }
    if (!configuration) LoadBaseConfig();   // loads the new configuration with its own calendar
}

// If `rawJson` is empty, loads the built-in document, and then logs an error. The document must be loaded first, because the log
// entry contains the player's progress, which can't be determined without a document.
void GameConfiguration::UpdateContent(const std::string& rawJson) {
    if (!rawJson.empty() && rawJson != "null") return BaseConfiguration::UpdateContent(rawJson);
    LoadBaseConfig();
    Logger::Log(Logger::LogCode::ConfigurationLoadError, "GameConfiguration::UpdateContent() null configuration",
                "rawJson: '" + rawJson + "'");
}

// Loads the document that was saved last time, or the built-in one if another version of the game has saved it.
void GameConfiguration::LoadFromPrefs() {
    BaseConfiguration::LoadFromPrefs();
    if (configuration && configuration->clientVersion == Engine::Platform::GetAppVersion()) return;
    cache.Delete();
    LoadBaseConfig();
}

// Rejects a new document with serious mistakes by throwing an exception. The game then keeps the previous one.
void GameConfiguration::Prepare(GameConfigurationWrapper& newDocument) const {
    const auto faults = FindFaults(newDocument);
    if (!faults.empty()) throw std::runtime_error(fmt::format("{}: {}", faults[0].row, faults[0].reason));
    if (configuration) KeepGifts(configuration->bundles, newDocument.bundles);
}

void GameConfiguration::SaveToPrefs() {
    if (configuration) configuration->clientVersion = Engine::Platform::GetAppVersion();
    BaseConfiguration::SaveToPrefs();
}

}  // namespace Corvex
