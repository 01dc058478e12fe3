#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

namespace Engine {

// The files that the game writes.
class Files {
public:
    // These functions create the folders if possible. If that fails, the game starts anyway.
    static std::filesystem::path GetDataFolder();        // for saved data; LANTERN_HARBOR_DATA overrides the default folder
    static std::filesystem::path GetTemporaryFolder();   // for files that may be deleted at the next start
    static void SetDataFolder(const std::filesystem::path& folder);

    // Locks the data folder until the program ends. Returns false if another instance of the game is using it, because
    // both would overwrite each other's files.
    static bool ClaimDataFolder();

    // Returns std::nullopt if there is no such file. Throws if the file can't be read.
    static std::optional<std::string> Read(const std::filesystem::path& path);

    // Replace a file, or throw if that fails. If the program is killed meanwhile, the old file remains as it was. Commit()
    // also protects against a power failure, but it waits for the disk, which takes too long for the main thread.
    static void Write(const std::filesystem::path& path, std::string_view bytes);
    static void Commit(const std::filesystem::path& path, std::string_view bytes);
    static void FlushAll(const std::filesystem::path& folder);   // waits until all files in the folder are on the disk

    static bool IsDiskFull();   // call this after an error, to tell a full disk from missing permissions

    // Renames a damaged file instead of deleting it. Returns the new path, or the old path if the file can't be
    // renamed.
    static std::filesystem::path SetAside(const std::filesystem::path& path);
};

}  // namespace Engine
