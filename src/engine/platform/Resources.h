#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <vector>

namespace Engine {

// The files that the game comes with: authored texts and what the build made of the art. A path is that below assets/.
class Resources {
public:
    static std::optional<std::filesystem::path> Find(const std::string& path);
    static std::optional<std::string> ReadText(const std::string& path);
    static std::vector<std::string> List(const std::string& folder, const std::string& ending);   // also in folders below

    static std::vector<std::string> ListIn(const std::filesystem::path& root, const std::string& folder,
                                           const std::string& ending);
    static std::optional<std::filesystem::path> FindFolderBeside(const std::string& name);   // beside assets, not in it

    static void SetFolders(std::vector<std::filesystem::path> folders);   // the first that has a file gives it
};

}  // namespace Engine
