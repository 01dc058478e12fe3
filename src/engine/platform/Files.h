#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

namespace Engine {

// The files that the game writes.
class Files {
public:
    static std::filesystem::path GetDataFolder();        // what lasts; LANTERN_HARBOR_DATA chooses another
    static std::filesystem::path GetTemporaryFolder();   // what may be gone at the next start
    static void SetDataFolder(const std::filesystem::path& folder);

    static std::optional<std::string> Read(const std::filesystem::path& path);
    static void Write(const std::filesystem::path& path, std::string_view bytes);   // whole or not at all

    // What can't be read is not deleted: it makes way under another name, which is returned.
    static std::filesystem::path SetAside(const std::filesystem::path& path);
};

}  // namespace Engine
