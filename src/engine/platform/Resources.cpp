#include "engine/platform/Resources.h"

#include <algorithm>
#include <cstdlib>
#include <fstream>
#include <iterator>

#include "engine/platform/ResourcePack.h"

namespace Engine {
namespace {

namespace fs = std::filesystem;

// Finds all folders named "assets" beside the program and in the folders above it. In a checkout, these are the assets
// of the build and of the sources.
std::vector<fs::path> FindFolders() {
    std::vector<fs::path> folders;
    if (const char* chosen = std::getenv("LANTERN_HARBOR_ASSETS")) folders.emplace_back(chosen);
    std::error_code error;
    for (fs::path at = fs::read_symlink("/proc/self/exe", error).parent_path(); !at.empty(); at = at.parent_path()) {
        if (fs::is_directory(at / "assets", error)) folders.push_back(at / "assets");
        if (at == at.parent_path() || fs::exists(at / "README.md", error)) break;   // README.md is at the root of a checkout
    }
    return folders;
}

std::vector<fs::path>& GetFolders() {
    static std::vector<fs::path> folders = FindFolders();
    return folders;
}

// Downloaded files can contain paths of other files. Paths with ".." are rejected, because they could lead to any file
// on the device. Absolute paths only come from the program itself.
bool LeadsOutside(const fs::path& path) { return path.is_relative() && std::ranges::find(path, "..") != path.end(); }

}  // namespace

// Finds a file by its path in "assets". The current resource pack has priority over the game's own files.
std::optional<fs::path> Resources::Find(const std::string& path) {
    if (LeadsOutside(path)) return std::nullopt;
    if (const auto* pack = ResourcePack::GetCurrent()) {
        if (auto found = pack->Find(path)) return found;
    }
    std::error_code error;
    for (const auto& folder : GetFolders()) {
        if (fs::is_regular_file(folder / path, error)) return folder / path;
    }
    return std::nullopt;
}

// Finds a folder next to "assets".
std::optional<fs::path> Resources::FindFolderBeside(const std::string& name) {
    std::error_code error;
    for (const auto& folder : GetFolders()) {
        if (fs::is_directory(folder.parent_path() / name, error)) return folder.parent_path() / name;
    }
    return std::nullopt;
}

// Returns the content of a file in "assets", or nothing if there is no such file.
std::optional<std::string> Resources::ReadText(const std::string& path) {
    const auto found = Find(path);
    if (!found) return std::nullopt;
    std::ifstream file(*found, std::ios::binary | std::ios::ate);
    std::string text(static_cast<std::size_t>(std::max<std::streamoff>(file.tellg(), 0)), '\0');
    file.seekg(0).read(text.data(), static_cast<std::streamsize>(text.size()));
    return text;
}

// Returns the paths of all files in a folder of "assets" and its subfolders whose name has this ending, for example ".xml".
std::vector<std::string> Resources::List(const std::string& folder, const std::string& ending) {
    std::vector<std::string> paths;
    for (const auto& root : GetFolders()) std::ranges::move(ListIn(root, folder, ending), std::back_inserter(paths));
    std::ranges::sort(paths);
    paths.erase(std::unique(paths.begin(), paths.end()), paths.end());   // several "assets" folders can have the same file
    return paths;
}

// Does the same as List(), but only searches `root`, a folder that has the same structure as "assets".
std::vector<std::string> Resources::ListIn(const fs::path& root, const std::string& folder, const std::string& ending) {
    std::vector<std::string> paths;
    std::error_code error;
    for (auto at = fs::recursive_directory_iterator(root / folder, error); !error && at != fs::end(at);
         at.increment(error)) {
        const std::string path = fs::relative(at->path(), root).generic_string();
        if (path.ends_with(ending) && at->is_regular_file(error)) paths.push_back(path);
    }
    std::ranges::sort(paths);
    return paths;
}

void Resources::SetFolders(std::vector<fs::path> folders) { GetFolders() = std::move(folders); }

}  // namespace Engine
