// Creates the packages with which cities, tile sets and other content are downloaded, and the catalog that lists them:
//
//     packages ASSETS BUILT_ASSETS PICTURES_TOOL OUTPUT_FOLDER
//     packages ASSETS BUILT_ASSETS PICTURES_TOOL OUTPUT_FOLDER DOWNLOAD_FOLDER
//
// The second command also creates the assets of the game that players download from a store. They only contain the first city
// and its tiles, so that players can start without a network. The folder also has all packages, which stand in for the server.
//
// ASSETS is the folder with the source files. Files in a package have the same names as there. A package also contains the
// pictures that its files mention, unless the game already has them. The same sources always give the same bytes, and only
// changed files are written.
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <iostream>
#include <ranges>
#include <set>

#include "engine/core/AuthoredJson.h"
#include "engine/core/ParseJson.h"
#include "engine/platform/Files.h"
#include "engine/platform/Resources.h"
#include "game/content/ContentCatalog.h"
#include "game/content/Package.h"

namespace {

namespace fs = std::filesystem;
using Corvex::ContentCatalog;
using Corvex::Package;
using Engine::Resources;

// Folders whose pictures are only in packages, and not in the game itself. The same is true for the folders of cities.
constexpr std::string_view contentPictures[] = {"backgrounds",  "souvenirs",        "tile_sets",
                                                "world",        "MicroEvents",      "StandardOffers",
                                                "LadderOffers", "PageLadderOffers", "ImmediateOffers"};

// Seasonal content. It is part of the game, but older versions of the game download it. The fields are the prefixes of its
// addresses, packages and picture folders.
struct Season {
    std::string_view address, package, folder;
};
constexpr Season seasons[] = {{"themes/", "theme-", "theme_"},
                              {"battlepass/", "pass-", "city_pass_"},
                              {"streakevents/", "streak-", "streak_"},
                              {"microeventsinfo/", "info-", "MicroEventsInfo"}};

// Returns true if packages contain this picture.
bool IsOfContent(const std::string& picture) {
    const std::string folder = picture.substr(0, picture.find('/'));
    return std::ranges::find(contentPictures, folder) != std::end(contentPictures) || folder.starts_with("tiles_") ||
           std::ranges::any_of(seasons, [&](const Season& each) { return folder.starts_with(each.folder); }) ||
           Resources::Find("worlds/" + folder + ".json");   // the folder has the name of a city
}

// Returns everything in quotation marks. Some of these texts are the names of pictures or levels that a file needs.
std::vector<std::string> GetQuoted(const std::string& text) {
    std::vector<std::string> quoted;
    std::size_t begin = text.find('"');
    while (begin != text.npos) {
        const std::size_t end = text.find('"', begin + 1);
        if (end == text.npos) break;
        quoted.push_back(text.substr(begin + 1, end - begin - 1));
        begin = text.find('"', end + 1);
    }
    return quoted;
}

// Joins the texts of all languages into one document, in the format of LanguageTexts. Mistakes in the texts are ignored
// here, because the game reports them.
std::string JoinTexts() {
    std::map<std::string, Engine::AuthoredJson> languages;
    for (const std::string& path : Resources::List("texts", ".json")) {
        languages[fs::path(path).parent_path().filename()].Read(path, *Resources::ReadText(path));
    }
    std::map<std::string, std::map<std::string, std::string>> all;
    for (const auto& [language, texts] : languages) {
        for (const auto& [key, text] : texts.Get().items()) {
            if (text.is_string()) all[language][key] = text;
        }
    }
    return Engine::Json(all).dump();
}

// The content of a package: files, and the pictures that they mention.
class Content {
public:
    // Adds a file together with all pictures that it mentions, and returns its text.
    const std::string& Add(const std::string& path) {
        const auto text = Resources::ReadText(path);
        if (!text) throw std::runtime_error(path + " is missing");
        const auto [file, isNew] = files.emplace(path, *text);
        if (isNew) {
            for (const std::string& name : GetQuoted(*text)) AddPicture(name);
        }
        return file->second;
    }
    void AddPicture(const std::string& name) {
        const bool isName = !name.empty() && name.size() < 100 && name.find('/') != name.npos;
        if (isName && IsOfContent(name) && Resources::Find("art/" + name + ".svg")) pictures.insert(name);
    }
    void AddPictures(const std::string& folder) {   // adds all pictures in the folder
        for (const std::string& picture : Resources::List("art/" + folder, ".svg")) {
            pictures.insert(picture.substr(4, picture.size() - 8));
        }
    }
    void AddAsset(const ContentCatalog::Entry& entry);

    Package::Files files;
    std::set<std::string> pictures;
};

// Adds all files and pictures that belong to an entry of the catalog. This depends on the entry's type.
void Content::AddAsset(const ContentCatalog::Entry& entry) {
    const std::string& name = entry.asset;
    if (entry.type == "WorldData") {
        for (const std::string& level : GetQuoted(Add("worlds/" + name + ".json"))) {
            if (Resources::Find("levels/" + level + ".json")) Add("levels/" + level + ".json");
        }
    } else if (entry.type == "WorldAssets") {
        Add("souvenirs/" + name + ".json");
        AddPictures("souvenirs/" + name);
    } else if (entry.type == "SceneObject") {
        for (const std::string& path : Resources::List("templates", "/" + name + ".xml")) Add(path);
    } else if (entry.type == "SpriteAtlas") {
        AddPictures(name);
    } else if (entry.type == "TileSetData") {
        const auto description = Engine::ParseJson(Add("tilesets/" + name + ".json"));
        if (description.contains("pictures")) AddPictures(description["pictures"]);
    } else if (entry.type == "AllLevelsData") {
        Add("worlds/all_levels.json");
    } else if (entry.type == "AvatarsProvider") {
        Add("avatars.json");
        for (const char* folder : {"avatars", "frames", "badges"}) AddPictures(folder);
    } else if (entry.type == "Localization") {
        files["localization.json"] = JoinTexts();
    } else {
        AddPicture(name);
    }
}

// Returns the name of the package that contains an address. A city's sign and its levels have their own packages, because
// they are also needed without the rest of the city.
std::string GetPackageName(std::string address) {   // for example "cities/lisbon/CitySign.prefab"
    const std::size_t slash = address.find('/'), end = address.find('/', slash + 1);
    if (slash == address.npos) return address;
    const std::string part = end == address.npos ? std::string() : address.substr(end + 1);
    std::string name = address.substr(slash + 1, end - slash - 1);
    std::ranges::replace(name, ' ', '_');
    if (address.starts_with("tilesets/")) return "tiles-" + name;
    for (const Season& each : seasons) {
        if (address.starts_with(each.address)) return std::string(each.package) + name;
    }
    if (part == "CitySign.prefab") return name + "-sign";
    if (part == "CityData.asset") return name + "-levels";
    return name;
}

// Runs another program and waits for its end. Throws if it fails.
void Run(const std::vector<std::string>& command) {
    const pid_t child = fork();
    if (child == 0) {
        std::vector<char*> arguments;
        for (const std::string& part : command) arguments.push_back(const_cast<char*>(part.c_str()));
        arguments.push_back(nullptr);
        execv(arguments[0], arguments.data());
        _exit(127);   // only reached if the program can't be started
    }
    int status = 0;
    waitpid(child, &status, 0);
    if (status != 0) throw std::runtime_error(command[0] + " fails");
}

// Packs the package's pictures into texture pages of their own. The game's pages have the same pictures, but are much
// larger, because they also have others.
void AddPages(Content& content, const fs::path& assets, const std::string& picturesTool, const fs::path& folder) {
    if (content.pictures.empty()) return;
    std::string names;
    for (const std::string& picture : content.pictures) names += picture + '\n';
    fs::create_directories(folder);
    Engine::Files::Write(folder / "names.txt", names);
    Run({picturesTool, assets / "art", folder / "pictures", folder / "names.txt"});
    for (const auto& page : fs::directory_iterator(folder / "pictures")) {
        content.files["pictures/" + page.path().filename().string()] = Engine::Files::Read(page.path()).value();
    }
}

// Packages whose content the game needs before the first download.
constexpr std::string_view ownPackages[] = {"lisbon", "lisbon-levels", "lisbon-sign", "tiles-basic2"};
constexpr std::string_view sources[] = {"art", "config", "sounds"};   // not copied, because the build has converted these folders

// Returns true if the game contains the whole package.
bool IsOwn(const std::pair<const std::string, Content>& package) {
    const auto& [name, content] = package;
    const bool isSeasonal = std::ranges::any_of(seasons, [&](const Season& each) { return name.starts_with(each.package); });
    const bool isOfPopup = name.starts_with("pu_");
    const bool isTable = name == "alllevels" || name == "avatarsprovider" || name == "localization";
    const bool isEmpty = content.files.empty() && content.pictures.empty();
    return isSeasonal || isOfPopup || isTable || isEmpty || std::ranges::find(ownPackages, name) != std::end(ownPackages);
}

// Creates the folder that stands in for the server. It has all packages, and the levels of all cities for the backend.
void MakeServerFolder(const std::map<std::string, Content>& packages, const fs::path& made, const fs::path& folder) {
    fs::remove_all(folder);
    fs::create_directories(folder);
    fs::copy(made, folder, fs::copy_options::recursive | fs::copy_options::create_hard_links);
    for (const auto& [name, content] : packages) {
        for (const auto& [path, text] : content.files) {
            if (!path.starts_with("levels/")) continue;
            fs::create_directories((folder / path).parent_path());
            Engine::Files::Write(folder / path, text);
        }
    }
}

// Creates the game's own assets. Leaves out files and pictures that players download later in a package, unless a template of the
// game mentions them. `built` is the folder with the assets that the build has converted.
void MakeAssets(const std::map<std::string, Content>& packages, const fs::path& assets, const fs::path& built,
                const std::string& picturesTool, const fs::path& folder) {
    std::set<std::string> laterPictures, laterFiles, ownPictures;
    for (const auto& [name, content] : packages) {
        laterPictures.insert(content.pictures.begin(), content.pictures.end());
        for (const auto& [path, text] : content.files) laterFiles.insert(path);
    }
    for (const auto& [name, content] : packages | std::views::filter(IsOwn)) {
        ownPictures.insert(content.pictures.begin(), content.pictures.end());
        for (const std::string& picture : content.pictures) laterPictures.erase(picture);
        for (const auto& [path, text] : content.files) laterFiles.erase(path);
    }
    fs::create_directories(folder);
    for (const auto& part : fs::directory_iterator(folder)) {
        // Keep the pictures, because only changed pages are written.
        if (part.path().filename() != "pictures") fs::remove_all(part);
    }
    for (const auto& entry : fs::recursive_directory_iterator(assets)) {
        const fs::path path = fs::relative(entry.path(), assets);
        const bool isSource = std::ranges::find(sources, path.begin()->string()) != std::end(sources);
        if (!entry.is_regular_file() || isSource || laterFiles.contains(path.string())) continue;
        fs::create_directories((folder / path).parent_path());
        fs::copy_file(entry.path(), folder / path);
        if (path.extension() != ".xml") continue;
        for (const std::string& name : GetQuoted(Engine::Files::Read(entry.path()).value())) laterPictures.erase(name);
    }
    for (const char* part : {"Data", "sounds"}) fs::copy(built / part, folder / part, fs::copy_options::recursive);

    std::string names;
    for (const std::string& path : Resources::List("art", ".svg")) {
        const std::string picture = path.substr(4, path.size() - 8);
        // The game itself only needs the backgrounds of its own packages.
        const bool isUnused = picture.starts_with("backgrounds/") && !ownPictures.contains(picture);
        if (!isUnused && !laterPictures.contains(picture)) names += picture + '\n';
    }
    const fs::path list = folder.string() + ".txt";
    const std::string compressionLevel = "19";   // slow, but players have less to download
    Engine::Files::Write(list, names);
    Run({picturesTool, assets / "art", folder / "pictures", list, compressionLevel});
    fs::remove(list);
}

std::int64_t GetSize(const Package::Files& files) {
    std::int64_t size = 0;
    for (const auto& [path, content] : files) size += static_cast<std::int64_t>(content.size());
    return size;
}

void WriteIfNew(const fs::path& path, const std::string& content) {
    if (Engine::Files::Read(path) != content) Engine::Files::Write(path, content);
}

// Returns when the last commit was made. The catalog has this time instead of the current one, so that the same sources always give
// the same catalog.
std::int64_t GetTimeOfSources(const fs::path& built) {
    const auto manifest = Engine::Files::Read(built / "Data/build.json");
    return manifest ? Engine::ParseJson(*manifest).value("committed", std::int64_t(0)) : 0;
}

using Packages = std::map<std::string, Content>;

// Collects the content of all packages. Adds all addresses to the catalog.
Packages FindContent(const fs::path& assets, ContentCatalog& catalog) {
    Resources::SetFolders({assets});
    Packages packages;
    std::map<std::string, std::set<std::string>> packagesOfBase;   // by the address of a city, a tile set or a skin
    for (auto [address, entry] : ContentCatalog::ListOwnFiles().entries) {
        if (entry.type == "Package") continue;   // the last loop adds these entries
        const bool isPicture = entry.type == "Background" || entry.type == "Sprite";
        if (isPicture && !Resources::Find("art/" + entry.asset + ".svg")) continue;   // not all of them exist
        const std::string name = GetPackageName(address);
        packages[name].AddAsset(entry);
        entry.packages = {name};
        catalog.entries[address] = entry;
        const std::size_t slash = address.find('/');
        if (slash != address.npos) packagesOfBase[address.substr(0, address.find('/', slash + 1))].insert(name);
    }
    for (const auto& [address, names] : packagesOfBase) catalog.entries[address] = {"Package", "", {names.begin(), names.end()}};
    return packages;
}

// Writes all packages and their catalog. Removes packages of earlier versions.
void MakePackages(const fs::path& assets, const fs::path& built, const std::string& picturesTool, const fs::path& output) {
    ContentCatalog catalog;
    catalog.made = GetTimeOfSources(built);
    Packages packages = FindContent(assets, catalog);
    std::set<std::string> kept;
    fs::create_directories(output / "packages");
    for (auto& package : packages) {
        auto& [name, content] = package;
        const bool isInGame = IsOwn(package);
        // The folder is kept, so that the next run is faster.
        AddPages(content, assets, picturesTool, output.parent_path() / "pages" / name);
        const std::string packed = Package::Pack(content.files);
        const std::string hash = Package::GetHashOf(packed);
        catalog.packages[name] = {hash, static_cast<std::int64_t>(packed.size()), GetSize(content.files), isInGame};
        WriteIfNew(output / "packages" / (name + '-' + hash), packed);
        kept.insert(name + '-' + hash);
    }
    for (const auto& entry : fs::directory_iterator(output / "packages")) {
        if (!kept.contains(entry.path().filename().string())) fs::remove(entry.path());
    }
    const std::string text = catalog.Write();
    WriteIfNew(output / ContentCatalog::fileName, text);
    // The game reads this first, and only downloads the catalog if it has changed.
    WriteIfNew(output / "catalog_v1.hash", Package::GetHashOf(text));
}

// Creates the assets of the game for stores, and the folder that stands in for the server. `made` is the output of MakePackages().
void MakeDownload(const fs::path& assets, const fs::path& built, const std::string& picturesTool, const fs::path& made,
                  const fs::path& download) {
    ContentCatalog catalog;
    const Packages packages = FindContent(assets, catalog);
    MakeServerFolder(packages, made, download / "packages");
    MakeAssets(packages, assets, built, picturesTool, download / "assets");
    fs::copy_file(made / ContentCatalog::fileName, download / "assets" / ContentCatalog::fileName);
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 5 && count != 6) {
        return std::cerr << "packages ASSETS BUILT_ASSETS PICTURES_TOOL OUTPUT_FOLDER [DOWNLOAD_FOLDER]\n", 2;
    }
    try {
        MakePackages(arguments[1], arguments[2], arguments[3], arguments[4]);
        if (count == 6) MakeDownload(arguments[1], arguments[2], arguments[3], arguments[4], arguments[5]);
        return 0;
    } catch (const std::exception& error) {
        std::cerr << "packages: " << error.what() << '\n';
        return 1;
    }
}
