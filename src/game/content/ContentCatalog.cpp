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
using Entries = std::map<std::string, ContentCatalog::Entry>;   // by address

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

// An offer can have several skins. Each skin is a folder with pictures, for example "StandardOffers/starter". Adds one of these
// pictures to the catalog, and also the skin itself, which is the same for all its pictures. The examples below are addresses in
// the catalog.
void AddOfferPicture(const std::filesystem::path& path, Entries& entries) {
    const std::string picture = path.stem().string(), skin = path.parent_path().filename().string();
    const std::string folder = path.parent_path().parent_path().filename().string();
    if (!folder.ends_with("Offers")) return;
    const std::string skinAddress = Engine::ToLower(folder + '/' + skin), asset = folder + '/' + skin + '/' + picture;
    entries[skinAddress] = {.type = "Package", .asset = skin};   // "standardoffers/starter"

    // A skin can have a layout of its own, for example in templates/offers/starterLook.xml.
    if (Resources::Find("templates/offers/" + skin + "Look.xml")) {
        const char* layout = folder == "ImmediateOffers" ? "/ImmediateOfferCustomSkinComposition.prefab"
                                                         : "/OfferCustomSkinComposition.prefab";
        entries[skinAddress + layout] = {.type = "SceneObject", .asset = skin + "Look"};
    }
    if (folder != "PageLadderOffers") {   // "standardoffers/starter/OfferPanel.png"
        entries[skinAddress + '/' + picture + ".png"] = {.type = "Sprite", .asset = asset};
    } else if (picture == "OfferMenuIcon") {   // "pageladderoffers/starter/offermenuicon"
        entries[skinAddress + "/offermenuicon"] = {.type = "Sprite", .asset = asset};
    } else {   // all other pictures of these offers are in one atlas: "pageladderoffers/starter/pageassets[OfferPanel]"
        entries[skinAddress + "/pageassets"] = {.type = "SpriteAtlas", .asset = folder + '/' + skin};
        entries[skinAddress + "/pageassets[" + picture + ']'] = {.type = "Sprite", .asset = asset};
    }
}

// Adds a picture of a micro event's skin. Each skin is a folder of pictures, whose addresses are entirely in lower case.
void AddMicroEventSkin(const std::filesystem::path& path, Entries& entries) {
    const std::string picture = path.stem().string(), skin = path.parent_path().filename().string();
    const std::string folder = path.parent_path().parent_path().filename().string();
    if (!folder.starts_with("MicroEvents")) return;
    const std::string skinAddress = Engine::ToLower(folder + '/' + skin);
    entries[skinAddress] = {.type = "Package", .asset = skin};   // for the whole skin, so it is the same for all its pictures
    entries[skinAddress + '/' + Engine::ToLower(picture)] = {.type = "Sprite", .asset = folder + '/' + skin + '/' + picture};
}

// Adds a picture of a seasonal theme. For example, the folder "theme_winter" contains the decorations for winter.
void AddTheme(const std::filesystem::path& path, Entries& entries) {
    constexpr std::string_view prefix = "theme_";
    const std::string picture = path.stem().string(), folder = path.parent_path().filename().string();
    if (!folder.starts_with(prefix)) return;
    const std::string themeAddress = "themes/" + folder.substr(prefix.size());
    entries[themeAddress] = {.type = "Package", .asset = folder};   // for the whole theme, so it is the same for all its pictures
    entries[themeAddress + '/' + picture + ".png"] = {.type = "Sprite", .asset = folder + '/' + picture};
}

// The lighthouse event has a skin for each season. Adds one picture of a skin to the catalog, and also the skin itself, which is
// the same for all its pictures. For example, the file "streak_winter/base_top.svg" gets the address "streakevents/winter/basetop".
void AddStreakEventPicture(const std::filesystem::path& path, Entries& entries) {
    constexpr std::string_view prefix = "streak_";
    const std::string picture = path.stem().string(), folder = path.parent_path().filename().string();
    if (!folder.starts_with(prefix)) return;
    const std::string skinAddress = "streakevents/" + folder.substr(prefix.size());
    std::string nameInAddress = picture;
    std::erase(nameInAddress, '_');
    entries[skinAddress] = {.type = "Package", .asset = folder};
    entries[skinAddress + '/' + nameInAddress] = {.type = "Sprite", .asset = folder + '/' + picture};
}

// Adds the content of each city to the catalog. Some cities also have a shorter version, with its own levels, and sometimes its own
// map. It uses everything else from the full version. For example, the names of a city and of a shorter version are:
//
//     versionFile       cityName    fullCityFile    address
//     "hoi_an"          "hoi an"    "hoi_an"        "cities/hoi an"
//     "lisbon_short"    "lisbon"    "lisbon"        "cities/lisbon_short"
void AddCities(Entries& entries) {
    const CityTemplates templates;
    for (const std::string& path : Resources::List("worlds", ".json")) {
        const std::string versionFile = GetStem(path);
        const auto world = Engine::Json::parse(Resources::ReadText(path).value_or(""), nullptr, false);
        if (!world.is_object() || !world.contains("worldName")) continue;
        const std::string cityName = Engine::ToLower(world["worldName"].get<std::string>());
        std::string fullCityFile = cityName;
        std::ranges::replace(fullCityFile, ' ', '_');
        const bool isShorterVersion = fullCityFile != versionFile;

        // Both versions of Lisbon have the same name, so the address of the shorter one contains the name of its file.
        const std::string address = "cities/" + (isShorterVersion ? versionFile : cityName);
        const auto addTemplate = [&](const char* endOfAddress, const char* endOfFile) {
            std::string name = templates.Find(versionFile, endOfFile);
            if (name.empty()) name = templates.Find(fullCityFile, endOfFile);
            if (!name.empty()) entries[address + endOfAddress] = {.type = "SceneObject", .asset = name};
        };
        entries[address] = {.type = "Package", .asset = versionFile};
        entries[address + "/CityData.asset"] = {.type = "WorldData", .asset = versionFile};
        const bool hasSouvenirs = Resources::Find("souvenirs/" + fullCityFile + ".json").has_value();
        if (hasSouvenirs) entries[address + "/CityAssets.asset"] = {.type = "WorldAssets", .asset = fullCityFile};
        addTemplate("/CityMap.prefab", "");
        addTemplate("/CitySign.prefab", "sign");
        // The background of levels is a picture. If a city also has a template for it, GameView shows that instead.
        entries[address + "/CityBackground.prefab"] = {.type = "Background", .asset = "backgrounds/" + fullCityFile};
        addTemplate("/CityNewBackground.prefab", "background");
    }
}

// Adds the pictures that belong to popups, offers, events and themes. The name of their folder tells to what they belong.
void AddPictures(Entries& entries) {
    for (const std::string& path : Resources::List("art", ".svg")) {
        const std::string folder = std::filesystem::path(path).parent_path().filename().string();
        if (folder.starts_with("PU_")) entries[Engine::ToLower(folder)] = {.type = "SpriteAtlas", .asset = folder};
        AddOfferPicture(path, entries);
        AddMicroEventSkin(path, entries);
        AddTheme(path, entries);
        AddStreakEventPicture(path, entries);
        constexpr std::string_view cityPass = "city_pass_";
        if (folder.starts_with(cityPass)) {
            const std::string skin = folder.substr(cityPass.size()), picture = GetStem(path);
            entries["battlepass/" + skin + '/' + picture + ".png"] = {.type = "Sprite", .asset = folder + '/' + picture};
        }
    }
}

// Adds the font styles that some offers use for their texts, see fonts/styles.xml. ImmediateOfferAddressable gives font styles the
// same kind of address as the pictures of an offer, so they end with ".png", too.
void AddFontStyles(Entries& entries) {
    for (const char* skin : {"rescue", "cityPass"}) {
        for (const char* set : {"Set1", "Set2", "Set3"}) {
            const std::string address = "immediateoffers/" + Engine::ToLower(skin) + "/OfferTextFaceAddress" + set + ".png";
            entries[address] = {.type = "FontStyle", .asset = std::string(skin) + set};
        }
    }
}

// Adds the content of each tile set. In addresses, their names have spaces instead of underscores.
void AddTileSets(Entries& entries) {
    for (const std::string& path : Resources::List("tilesets", ".json")) {
        const std::string file = GetStem(path);
        std::string name = file;
        std::ranges::replace(name, '_', ' ');
        entries["tilesets/" + name] = {.type = "Package", .asset = file};
        entries["tilesets/" + name + "/TileSetData.asset"] = {.type = "TileSetData", .asset = file};
        entries["tilesets/" + name + "/TileSetIcon.png"] = {.type = "Sprite", .asset = "tile_sets/" + file};
        entries["tilesets/" + name + "/TileSetBackground.prefab"] = {.type = "Background", .asset = "backgrounds/" + file};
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
    // If a developer starts the game from its source folder, there are no packages and no date, so use the time of the last change.
    const bool isSourceFolder = catalog.packages.empty();
    if (isSourceFolder) catalog.made = GetTimeOfLastChange();
    Entries& entries = catalog.entries;
    entries["fallbacks/alllevels/AllLevelsData.asset"] = {.type = "AllLevelsData", .asset = "all_levels"};
    entries["fallbacks/avatarsprovider/AvatarsProvider.asset"] = {.type = "AvatarsProvider", .asset = "avatars"};
    entries["fallbacks/localization/Localization.asset"] = {.type = "Localization", .asset = "texts"};
    AddCities(entries);
    AddPictures(entries);
    AddFontStyles(entries);
    AddTileSets(entries);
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
