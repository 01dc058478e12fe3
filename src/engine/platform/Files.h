#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

namespace Engine {

// The files that the game writes.
class Files {
public:
    // They are made, if they can be: a game that can't write still starts.
    static std::filesystem::path GetDataFolder();        // what lasts; LANTERN_HARBOR_DATA chooses another
    static std::filesystem::path GetTemporaryFolder();   // what may be gone at the next start
    static void SetDataFolder(const std::filesystem::path& folder);

    // Two programs would overwrite what the other one saves. True: the data folder is this one's until it ends.
    static bool ClaimDataFolder();

    static std::optional<std::string> Read(const std::filesystem::path& path);   // nothing only if there is no file

    // Whole or not at all, should the program be killed. After Commit also should the power fail: the bytes are on the
    // disk before they replace the old ones, which takes too long for the main thread.
    static void Write(const std::filesystem::path& path, std::string_view bytes);
    static void Commit(const std::filesystem::path& path, std::string_view bytes);
    static void FlushAll(const std::filesystem::path& folder);   // whatever was written there, likewise

    static bool IsDiskFull();   // where it isn't, and yet nothing can be written, the folder is somebody else's

    // What can't be read is not deleted: it makes way under another name, which is returned. Where nobody may write, it stays.
    static std::filesystem::path SetAside(const std::filesystem::path& path);
};

}  // namespace Engine
