#include "game/content/ContentCatalog.h"

#include <algorithm>
#include <chrono>
#include <filesystem>

#include "engine/core/JsonRecord.h"
#include "engine/core/ParseJson.h"
#include "engine/core/Strings.h"
#include "engine/platform/Resources.h"
#include "game/content/Package.h"

namespace Corvex {
namespace {

using Engine::Resources;

std::string GetStem(const std::string& path) { return std::filesystem::path(path).stem().string(); }

// Finds the templates of a city by its file name. For example, "hoi_an" has the templates "HoiAn" and "HoiAnSign".
class CityTemplates {
public:
    CityTemplates() {
        for (const std::string& path : Resources::List("templates/maps", ".xml")) {
            names.emplace(Simplify(GetStem(path)), GetStem(path));
        }
    }
    std::string Find(const std::string& file, std::string_view ending) const {
        const auto found = names.find(Simplify(file) + std::string(ending));
        return found != names.end() ? found->second : std::string();
    }

private:
    static std::string Simplify(std::string name) {
        std::erase(name, '_');
        return Engine::ToLower(name);
    }

    std::map<std::string, std::string> names;
};

// Adds a picture of an offer's skin. Each skin is a folder, for example "StandardOffers/starter". OfferAddressables.h has the names
// of the pictures. If a skin needs its own layout, add templates/offers/starterLook.xml, with the same structure as
// ImmediateOfferLook.xml.
template <class Add>
void AddOfferSkin(const std::filesystem::path& path, const Add& add) {
    const std::string picture = path.stem().string(), skin = path.parent_path().filename().string();
    const std::string folder = path.parent_path().parent_path().filename().string();
    if (!folder.ends_with("Offers")) return;
    const std::string skinAddress = Engine::ToLower(folder + '/' + skin), asset = folder + '/' + skin + '/' + picture;
    add(skinAddress, "Package", skin);
    if (Resources::Find("templates/offers/" + skin + "Look.xml")) {
        const char* layout = folder == "ImmediateOffers" ? "/ImmediateOfferCustomSkinComposition.prefab"
                                                         : "/OfferCustomSkinComposition.prefab";
        add(skinAddress + layout, "SceneObject", skin + "Look");
    }
    // The code for PageLadderOffers expects their pictures in one atlas, except the icon.
    if (folder != "PageLadderOffers") {
        add(skinAddress + '/' + picture + ".png", "Sprite", asset);
    } else if (picture == "OfferMenuIcon") {
        add(skinAddress + "/offermenuicon", "Sprite", asset);
    } else {
        add(skinAddress + "/pageassets", "SpriteAtlas", folder + '/' + skin);
        add(skinAddress + "/pageassets[" + picture + ']', "Sprite", asset);
    }
}

// Adds a picture of a micro event's skin. Each skin is a folder of pictures, whose addresses are entirely in lower case.
template <class Add>
void AddMicroEventSkin(const std::filesystem::path& path, const Add& add) {
    const std::string picture = path.stem().string(), skin = path.parent_path().filename().string();
    const std::string folder = path.parent_path().parent_path().filename().string();
    if (!folder.starts_with("MicroEvents")) return;
    const std::string skinAddress = Engine::ToLower(folder + '/' + skin);
    add(skinAddress, "Package", skin);
    add(skinAddress + '/' + Engine::ToLower(picture), "Sprite", folder + '/' + skin + '/' + picture);
}

// Adds a picture of a seasonal theme. For example, the folder "theme_winter" contains the decorations for winter.
template <class Add>
void AddTheme(const std::filesystem::path& path, const Add& add) {
    constexpr std::string_view prefix = "theme_";
    const std::string picture = path.stem().string(), folder = path.parent_path().filename().string();
    if (!folder.starts_with(prefix)) return;
    const std::string themeAddress = "themes/" + folder.substr(prefix.size());
    add(themeAddress, "Package", folder);
    add(themeAddress + '/' + picture + ".png", "Sprite", folder + '/' + picture);
}

// Adds a picture of the lighthouse (streak event). For example, the folder "streak_winter" contains its pictures for winter.
// StreakEventAddressable lists their addresses.
template <class Add>
void AddStreakEventSkin(const std::filesystem::path& path, const Add& add) {
    constexpr std::string_view prefix = "streak_";
    const std::string picture = path.stem().string(), folder = path.parent_path().filename().string();
    if (!folder.starts_with(prefix)) return;
    const std::string skinAddress = "streakevents/" + folder.substr(prefix.size());
    std::string name = picture;
    std::erase(name, '_');
    add(skinAddress, "Package", folder);
    add(skinAddress + '/' + name, "Sprite", folder + '/' + picture);
}

// Adds the content of each city. The shorter version of a city has its own levels, and may have its own map. It uses everything
// else from the full city.
template <class Add>
void AddCities(const Add& add) {
    const CityTemplates templates;
    for (const std::string& path : Resources::List("worlds", ".json")) {
        const std::string file = GetStem(path);   // "hoi_an", or "lisbon_short" for the shorter version of a city
        const auto world = Engine::Json::parse(Resources::ReadText(path).value_or(""), nullptr, false);
        if (!world.is_object() || !world.contains("worldName")) continue;
        const std::string cityName = Engine::ToLower(world["worldName"].get<std::string>());   // both versions have the same name
        std::string fullCityFile = cityName;
        std::ranges::replace(fullCityFile, ' ', '_');
        const bool isShorterVersion = fullCityFile != file;

        const std::string city = "cities/" + (isShorterVersion ? file : cityName);   // each version has its own address
        const auto addTemplate = [&](const char* address, const char* ending) {
            const std::string ownTemplate = templates.Find(file, ending);
            add(city + address, "SceneObject", ownTemplate.empty() ? templates.Find(fullCityFile, ending) : ownTemplate);
        };
        add(city, "Package", file);
        add(city + "/CityData.asset", "WorldData", file);
        const bool hasSouvenirs = Resources::Find("souvenirs/" + fullCityFile + ".json").has_value();
        if (hasSouvenirs) add(city + "/CityAssets.asset", "WorldAssets", fullCityFile);
        addTemplate("/CityMap.prefab", "");
        addTemplate("/CitySign.prefab", "sign");
        add(city + "/CityBackground.prefab", "Background", "backgrounds/" + fullCityFile);
        addTemplate("/CityNewBackground.prefab", "background");
    }
}

// Adds the pictures that belong to popups, offers, events and themes. The name of their folder tells to what they belong.
template <class Add>
void AddPictures(const Add& add) {
    for (const std::string& path : Resources::List("art", ".svg")) {
        const std::string folder = std::filesystem::path(path).parent_path().filename().string();
        if (folder.starts_with("PU_")) add(Engine::ToLower(folder), "SpriteAtlas", folder);
        AddOfferSkin(path, add);
        AddMicroEventSkin(path, add);
        AddTheme(path, add);
        AddStreakEventSkin(path, add);
        constexpr std::string_view cityPass = "city_pass_";
        if (folder.starts_with(cityPass)) {
            const std::string skin = folder.substr(cityPass.size());
            add("battlepass/" + skin + '/' + GetStem(path) + ".png", "Sprite", folder + '/' + GetStem(path));
        }
    }
}

// Adds the font styles that some offers use for their texts, see fonts/styles.xml.
template <class Add>
void AddFontStyles(const Add& add) {
    for (const char* skin : {"rescue", "cityPass"}) {
        for (const char* set : {"Set1", "Set2", "Set3"}) {
            add("immediateoffers/" + Engine::ToLower(skin) + "/OfferTextFaceAddress" + set + ".png", "FontStyle",
                std::string(skin) + set);
        }
    }
}

// Adds the content of each tile set. In addresses, their names have spaces instead of underscores.
template <class Add>
void AddTileSets(const Add& add) {
    for (const std::string& path : Resources::List("tilesets", ".json")) {
        const std::string file = GetStem(path);
        std::string name = file;
        std::ranges::replace(name, '_', ' ');
        add("tilesets/" + name, "Package", file);
        add("tilesets/" + name + "/TileSetData.asset", "TileSetData", file);
        add("tilesets/" + name + "/TileSetIcon.png", "Sprite", "tile_sets/" + file);
        add("tilesets/" + name + "/TileSetBackground.prefab", "Background", "backgrounds/" + file);
    }
}

// If the game comes from a store, its installer contains a catalog instead of single art files. Returns the part of this catalog
// whose packages are installed with the game.
ContentCatalog ListFilesOfPackages() {
    const auto text = Resources::ReadText(ContentCatalog::fileName);
    if (!text) return {};
    ContentCatalog catalog = ContentCatalog::Read(*text);
    std::erase_if(catalog.packages, [](const auto& each) { return !each.second.isInGame; });
    std::erase_if(catalog.entries, [&](const auto& each) {
        return !std::ranges::all_of(each.second.packages, [&](const auto& name) { return catalog.packages.contains(name); });
    });
    for (auto& [address, entry] : catalog.entries) entry.packages.clear();   // no package means that the game has the asset
    return catalog;
}

// Returns when the texts and levels of this checkout were last changed, in Unix seconds. The date of the last commit isn't enough,
// because the developer may have changed files since then, or may have checked out an older commit.
std::int64_t GetTimeOfLastChange() {
    const auto manifest = Engine::Json::parse(Resources::ReadText("Data/build.json").value_or(""), nullptr, false);
    std::int64_t latestChange = manifest.is_object() ? manifest.value("committed", std::int64_t(0)) : 0;   // missing without git
    std::vector<std::string> paths = Resources::List("texts", ".json");
    paths.insert(paths.end(), {"avatars.json", "worlds/all_levels.json"});
    for (const std::string& path : paths) {
        std::error_code isMissing;   // last_write_time() then returns the earliest possible time
        const auto changeTime = std::filesystem::last_write_time(Resources::Find(path).value_or(""), isMissing);
        const auto seconds = std::chrono::floor<std::chrono::seconds>(std::chrono::file_clock::to_sys(changeTime));
        latestChange = std::max(latestChange, std::int64_t(seconds.time_since_epoch().count()));
    }
    return latestChange;
}

}  // namespace

// Lists all content of the installed game, so that it can be loaded without a download.
ContentCatalog ContentCatalog::ListOwnFiles() {
    ContentCatalog catalog = ListFilesOfPackages();
    const bool isCheckout = catalog.packages.empty();   // only installers contain packages, and a catalog with its date
    if (isCheckout) catalog.made = GetTimeOfLastChange();
    const auto addEntry = [&](const std::string& address, const char* type, const std::string& asset) {
        if (!asset.empty()) catalog.entries[address] = {type, asset, {}};
    };
    addEntry("fallbacks/alllevels/AllLevelsData.asset", "AllLevelsData", "all_levels");
    addEntry("fallbacks/avatarsprovider/AvatarsProvider.asset", "AvatarsProvider", "avatars");
    addEntry("fallbacks/localization/Localization.asset", "Localization", "texts");
    AddCities(addEntry);
    AddPictures(addEntry);
    AddFontStyles(addEntry);
    AddTileSets(addEntry);
    return catalog;
}

// Reads a downloaded catalog. Checks the names of packages, because they become names of folders, and checks that each asset has
// its package.
ContentCatalog ContentCatalog::Read(const std::string& text) {
    auto catalog = Engine::FromJson<ContentCatalog>(Engine::ParseJson(text));
    for (const auto& [name, package] : catalog.packages) {
        if (!Corvex::Package::IsName(name) || !Corvex::Package::IsHash(package.hash) || package.size <= 0 ||
            package.unpackedSize < 0) {
            throw Engine::JsonError("the catalog has an invalid package: " + name);
        }
    }
    for (const auto& [address, entry] : catalog.entries) {
        for (const std::string& package : entry.packages) {
            if (!catalog.packages.contains(package)) throw Engine::JsonError("the catalog lacks a package for " + address);
        }
    }
    return catalog;
}

std::string ContentCatalog::Write() const { return Engine::ToJson(*this).dump(1); }

// Returns the packages that contain these addresses. Content without a package is part of the game.
std::set<std::string> ContentCatalog::GetPackages(const std::set<std::string>& addresses) const {
    std::set<std::string> all;
    for (const std::string& address : addresses) {
        const auto entry = entries.find(address);
        if (entry != entries.end()) all.insert(entry->second.packages.begin(), entry->second.packages.end());
    }
    return all;
}

std::set<std::string> ContentCatalog::GetPackagesOfContent(const std::string& address) const {
    const auto secondSlash = address.find('/', address.find('/') + 1);
    return GetPackages({address, address.substr(0, secondSlash)});   // "cities/lisbon/CityMap.prefab" belongs to "cities/lisbon"
}

}  // namespace Corvex
