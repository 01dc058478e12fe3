#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <vector>

namespace Engine {

// The files that come with the game. All paths are relative to assets/.
class Resources {
public:
    static std::optional<std::filesystem::path> Find(const std::string& path);
    static std::optional<std::string> ReadText(const std::string& path);
    static std::vector<std::string> List(const std::string& folder, const std::string& ending);   // includes subfolders

    static std::vector<std::string> ListIn(const std::filesystem::path& root, const std::string& folder,
                                           const std::string& ending);
    static std::optional<std::filesystem::path> FindFolderBeside(const std::string& name);   // a folder next to assets/

    static void SetFolders(std::vector<std::filesystem::path> folders);   // in the order in which they are searched
};

}  // namespace Engine
