#include "game/content/ContentCatalog.h"

#include <algorithm>
#include <filesystem>
#include <limits>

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

// The look of an offer is called a skin. Some skins have a layout of their own, for example templates/offers/starterLook.xml. Adds
// this layout to the catalog. `offerType` is the folder of the skin, for example "StandardOffers".
void AddOfferLayout(const std::string& offerType, const std::string& skin, const std::string& skinAddress, Entries& entries) {
    if (!Resources::Find("templates/offers/" + skin + "Look.xml")) return;
    const char* endOfAddress = offerType == "ImmediateOffers" ? "/ImmediateOfferCustomSkinComposition.prefab"
                                                              : "/OfferCustomSkinComposition.prefab";
    entries[skinAddress + endOfAddress] = {.type = "SceneObject", .asset = skin + "Look"};
}

// Adds a picture to the catalog if it belongs to an offer. The look of an offer is called a skin, and each skin is a folder with
// pictures. For example, "StandardOffers/starter/OfferPanel.svg" gets the address "standardoffers/starter/OfferPanel.png".
void AddOfferPicture(const std::filesystem::path& path, Entries& entries) {
    const std::string picture = path.stem().string(), skin = path.parent_path().filename().string();
    const std::string offerType = path.parent_path().parent_path().filename().string();
    if (!offerType.ends_with("Offers")) return;
    const std::string skinAddress = Engine::ToLower(offerType + '/' + skin);
    entries[skinAddress] = {.type = "Package", .asset = skin};   // stands for the whole skin, so each of its pictures adds the same
    AddOfferLayout(offerType, skin, skinAddress, entries);

    // Most offers load each picture by its own address. Page ladder offers only do that for the icon, and load all other pictures
    // together, as an atlas. An address in an atlas looks like "pageladderoffers/starter/pageassets[OfferPanel]".
    const ContentCatalog::Entry sprite = {.type = "Sprite", .asset = offerType + '/' + skin + '/' + picture};
    if (offerType != "PageLadderOffers") {
        entries[skinAddress + '/' + picture + ".png"] = sprite;
    } else if (picture == "OfferMenuIcon") {
        entries[skinAddress + "/offermenuicon"] = sprite;
    } else {
        entries[skinAddress + "/pageassets"] = {.type = "SpriteAtlas", .asset = offerType + '/' + skin};
        entries[skinAddress + "/pageassets[" + picture + ']'] = sprite;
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

// Adds a picture to the catalog if it belongs to the lighthouse event, which looks different in each season. For example, the file
// "streak_winter/base_top.svg" gets the address "streakevents/winter/basetop".
void AddStreakEventPicture(const std::filesystem::path& path, Entries& entries) {
    constexpr std::string_view prefix = "streak_";
    const std::string picture = path.stem().string(), folder = path.parent_path().filename().string();
    if (!folder.starts_with(prefix)) return;
    const std::string skinAddress = "streakevents/" + folder.substr(prefix.size());
    std::string nameInAddress = picture;
    std::erase(nameInAddress, '_');
    entries[skinAddress] = {.type = "Package", .asset = folder};   // stands for all pictures of this season
    entries[skinAddress + '/' + nameInAddress] = {.type = "Sprite", .asset = folder + '/' + picture};
}

// The names of a city's files. Some cities have a full version and a shorter one.
struct CityNames {
    std::string file;       // "hoi_an", "lisbon_short"
    std::string fullFile;   // the full version: "hoi_an", "lisbon"
    std::string address;    // in the catalog: "cities/hoi an", "cities/lisbon_short"
};

// Some cities have a full version and a shorter one, such as "lisbon" and "lisbon_short". Returns the names of one version. `file`
// is its file with the levels. `worldName` is the city's name in this file, such as "Hoi An", which is the same for both versions.
CityNames GetCityNames(const std::string& file, const std::string& worldName) {
    const std::string cityName = Engine::ToLower(worldName);
    std::string fullFile = cityName;   // the file of the full version is called like the city: "hoi_an"
    std::ranges::replace(fullFile, ' ', '_');
    const bool isShorterVersion = file != fullFile;
    const std::string address = "cities/" + (isShorterVersion ? file : cityName);   // "cities/lisbon_short", "cities/hoi an"
    return {.file = file, .fullFile = fullFile, .address = address};
}

// Adds everything that belongs to a city to the catalog: its levels, souvenirs, map, sign and backgrounds. Some cities also have a
// shorter version, with its own levels, and sometimes its own map. It uses everything else from the full version.
void AddCity(const CityNames& city, const CityTemplates& templates, Entries& entries) {
    const auto addTemplate = [&](const char* endOfAddress, const char* endOfFile) {
        std::string name = templates.Find(city.file, endOfFile);
        if (name.empty()) name = templates.Find(city.fullFile, endOfFile);   // the template of the full version
        if (!name.empty()) entries[city.address + endOfAddress] = {.type = "SceneObject", .asset = name};
    };
    entries[city.address] = {.type = "Package", .asset = city.file};   // stands for the whole city
    entries[city.address + "/CityData.asset"] = {.type = "WorldData", .asset = city.file};
    const bool hasSouvenirs = Resources::Find("souvenirs/" + city.fullFile + ".json").has_value();
    if (hasSouvenirs) entries[city.address + "/CityAssets.asset"] = {.type = "WorldAssets", .asset = city.fullFile};
    addTemplate("/CityMap.prefab", "");
    addTemplate("/CitySign.prefab", "sign");
    // The background of levels is a picture. If a city also has a template for it, GameView shows that instead.
    entries[city.address + "/CityBackground.prefab"] = {.type = "Background", .asset = "backgrounds/" + city.fullFile};
    addTemplate("/CityNewBackground.prefab", "background");
}

// Adds all cities to the catalog. Each city has a file with its levels in the folder "worlds".
void AddCities(Entries& entries) {
    const CityTemplates templates;
    for (const std::string& path : Resources::List("worlds", ".json")) {
        const auto world = Engine::Json::parse(Resources::ReadText(path).value_or(""), nullptr, /*allow_exceptions=*/false);
        if (!world.is_object() || !world.contains("worldName")) continue;   // not a city, for example the list of all levels
        AddCity(GetCityNames(GetStem(path), world["worldName"].get<std::string>()), templates, entries);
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

// If the game comes from a store, it contains a catalog of all cities and pictures. Some of them are installed with the game, and
// the others must be downloaded. Returns a catalog of the installed ones. It is empty if a developer starts the game from its
// source folder, which has no such file.
ContentCatalog ListFilesOfPackages() {
    const auto text = Resources::ReadText(ContentCatalog::fileName);
    if (!text) return {};
    ContentCatalog catalog = ContentCatalog::Read(*text);
    std::erase_if(catalog.packages, [](const auto& each) { return !each.second.isInGame; });
    const auto isInstalled = [&](const std::string& package) { return catalog.packages.contains(package); };
    std::erase_if(catalog.entries, [&](const auto& each) { return !std::ranges::all_of(each.second.packages, isInstalled); });
    for (auto& [address, entry] : catalog.entries) entry.packages.clear();   // no package means that the game has the asset
    return catalog;
}

}  // namespace

// Lists all content of the installed game, so that it can be loaded without a download.
ContentCatalog ContentCatalog::ListOwnFiles() {
    ContentCatalog catalog = ListFilesOfPackages();
    // If a developer starts the game from its source folder, downloads mustn't hide their latest changes. So only tests can offer
    // newer texts, avatars and levels.
    const bool isSourceFolder = catalog.packages.empty();
    if (isSourceFolder) catalog.made = std::numeric_limits<std::int64_t>::max() - 1;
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
