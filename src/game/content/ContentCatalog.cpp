#include "game/content/ContentCatalog.h"

#include <algorithm>
#include <filesystem>

#include "engine/core/Json.h"
#include "engine/platform/Resources.h"
#include "engine/scene/Templates.h"

namespace Corvex {
namespace {

using Engine::Resources;

std::string ToLower(std::string text) {
    std::ranges::transform(text, text.begin(), [](unsigned char letter) { return std::tolower(letter); });
    return text;
}

std::string GetStem(const std::string& path) { return std::filesystem::path(path).stem().string(); }

// The templates of a city are named after it: "HoiAn", "HoiAnSign", "Lisbon_Short".
class CityTemplates {
public:
    CityTemplates() {
        for (const std::string& name : Engine::Templates::GetNames()) names.emplace(Simplify(name), name);
    }
    std::string Find(const std::string& file, std::string_view ending) const {
        const auto found = names.find(Simplify(file) + std::string(ending));
        return found != names.end() ? found->second : std::string();
    }

private:
    static std::string Simplify(std::string name) {
        std::erase(name, '_');
        return ToLower(name);
    }

    std::map<std::string, std::string> names;
};

}  // namespace

ContentCatalog ContentCatalog::ListOwnFiles() {
    ContentCatalog catalog;
    const auto add = [&](const std::string& address, const char* type, const std::string& asset) {
        if (!asset.empty()) catalog.entries[address] = {type, asset};
    };
    add("fallbacks/alllevels/AllLevelsData.asset", "AllLevelsData", "all_levels");

    const CityTemplates templates;
    for (const std::string& path : Resources::List("worlds", ".json")) {
        const std::string file = GetStem(path);   // "hoi_an", and "lisbon_short" for a shorter Lisbon
        const auto world = Engine::Json::parse(Resources::ReadText(path).value_or(""), nullptr, false);
        if (!world.is_object() || !world.contains("worldName")) continue;
        std::string name = ToLower(world["worldName"].get<std::string>());
        std::string nameOfFile = name;
        std::ranges::replace(nameOfFile, ' ', '_');
        if (nameOfFile != file) name = file;

        const std::string city = "cities/" + name, harbour = nameOfFile;
        const auto addTemplate = [&](const char* address, const char* ending) {
            const std::string own = templates.Find(file, ending);
            add(city + address, "SceneObject", own.empty() ? templates.Find(harbour, ending) : own);
        };
        add(city, "Package", file);
        add(city + "/CityData.asset", "WorldData", file);
        add(city + "/CityAssets.asset", "WorldAssets", harbour);
        addTemplate("/CityMap.prefab", "");
        addTemplate("/CitySign.prefab", "sign");
        add(city + "/CityBackground.prefab", "Background", "backgrounds/" + harbour);
        addTemplate("/CityNewBackground.prefab", "background");
    }
    for (const std::string& path : Resources::List("tilesets", ".json")) {
        const std::string file = GetStem(path);
        std::string name = file;
        std::ranges::replace(name, '_', ' ');
        add("tilesets/" + name, "Package", file);
        add("tilesets/" + name + "/TileSetData.asset", "TileSetData", file);
        add("tilesets/" + name + "/TileSetIcon.png", "Sprite", "tilesets/" + file);
        add("tilesets/" + name + "/TileSetBackground.prefab", "Background", "backgrounds/" + file);
    }
    return catalog;
}

}  // namespace Corvex
