#include "engine/platform/Files.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <atomic>
#include <cstdlib>
#include <fstream>
#include <stdexcept>

#include <fmt/format.h>

#include "engine/core/Clock.h"

namespace Engine {
namespace {

namespace fs = std::filesystem;

// Returns where the game saves its data: usually the folder that Linux provides for each user.
fs::path FindDataFolder() {
    if (const char* chosen = std::getenv("LANTERN_HARBOR_DATA")) return fs::absolute(chosen);
    const char* data = std::getenv("XDG_DATA_HOME");
    if (data && fs::path(data).is_absolute()) return fs::path(data) / "lantern-harbor";   // relative paths are invalid
    const char* home = std::getenv("HOME");
    return fs::path(home ? home : ".") / ".local/share/lantern-harbor";
}

fs::path& DataFolder() {
    static fs::path folder = FindDataFolder();
    return folder;
}

fs::path MakeFolder(const fs::path& folder) {
    std::error_code error;
    fs::create_directories(folder, error);
    return folder;
}

// Waits until a file is on the disk. Returns false if that fails.
bool Flush(const fs::path& path) {
    const int file = open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0) return false;
    const bool isFlushed = fsync(file) == 0;
    close(file);
    return isFlushed;
}

// Creates a file. Returns false if that fails. `mustReachDisk` waits until the file is on the disk.
bool Create(const fs::path& path, std::string_view bytes, bool mustReachDisk) {
    std::ofstream file(path, std::ios::binary);
    file.write(bytes.data(), static_cast<std::streamsize>(bytes.size()));
    file.close();
    if (!file) return false;
    return !mustReachDisk || Flush(path);
}

// Gives a file new contents, or creates it. Throws if that fails. With `mustReachDisk`, the new contents also survive if the power
// fails right after this.
void Replace(const fs::path& path, std::string_view bytes, bool mustReachDisk) {
    // The program may be killed while it is writing. So write a draft beside the file, which replaces the file when it is complete.
    static std::atomic<int> count = 0;   // makes the name unique, because two threads may write the same file
    const fs::path draft = path.parent_path() / fmt::format(".draft-{}-{}", getpid(), ++count);
    bool isReplaced = false;
    if (Create(draft, bytes, mustReachDisk)) {
        std::error_code error;
        fs::rename(draft, path, error);
        isReplaced = !error;
    }
    if (!isReplaced) {
        std::error_code ignored;   // the draft may not exist
        fs::remove(draft, ignored);
        throw std::runtime_error("can't write " + path.string());
    }
    if (mustReachDisk) Flush(path.parent_path());   // otherwise, a power failure could bring the old file back
}

// Deletes files that an earlier run has created for other programs, such as shared pictures. Caches are in subfolders,
// which are kept.
void RemoveFilesOfEarlierRun(const fs::path& folder) {
    std::error_code error;
    std::vector<fs::path> files;
    for (fs::directory_iterator entry(folder, error), end; !error && entry != end; entry.increment(error)) {
        if (entry->is_regular_file(error)) files.push_back(entry->path());
    }
    for (const fs::path& file : files) fs::remove(file, error);
}

}  // namespace

fs::path Files::GetDataFolder() { return MakeFolder(DataFolder()); }

void Files::SetDataFolder(const fs::path& folder) { DataFolder() = folder; }

// Called when the game starts. Returns false if it is already running, because both programs would overwrite each other's files.
bool Files::ClaimDataFolder() {
    // While the game is running, it locks this file. If it crashes, the system unlocks the file.
    static int lockedFile = -1;
    if (lockedFile >= 0) return true;   // this program has already claimed the folder
    lockedFile = open((GetDataFolder() / ".in-use").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    if (lockedFile < 0) return true;    // the folder isn't writable, so there is nothing to protect
    const bool isLocked = flock(lockedFile, LOCK_EX | LOCK_NB) == 0;
    const bool isLockedByOther = !isLocked && errno == EWOULDBLOCK;   // some file systems have no locks; then, the game still runs
    if (isLockedByOther) {
        close(lockedFile);
        lockedFile = -1;
        return false;
    }
    RemoveFilesOfEarlierRun(GetTemporaryFolder());
    return true;
}

fs::path Files::GetTemporaryFolder() { return MakeFolder(DataFolder() / "temporary"); }

// Returns the content of a file, or nothing if there is no such file. Throws if the file can't be read.
std::optional<std::string> Files::Read(const fs::path& path) {
    std::error_code error;
    const fs::file_status status = fs::status(path, error);
    if (status.type() == fs::file_type::not_found) return std::nullopt;
    if (!fs::is_regular_file(status)) throw std::runtime_error("can't read " + path.string());
    std::ifstream file(path, std::ios::binary);
    std::string bytes(std::istreambuf_iterator<char>(file), {});
    if (!file) throw std::runtime_error("can't read " + path.string());
    return bytes;
}

void Files::Write(const fs::path& path, std::string_view bytes) { Replace(path, bytes, /*mustReachDisk=*/false); }
void Files::Commit(const fs::path& path, std::string_view bytes) { Replace(path, bytes, /*mustReachDisk=*/true); }

// Waits until everything that was written in a folder is on the disk. Throws if that fails.
void Files::FlushAll(const fs::path& folder) {
    const int opened = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    const bool isFlushed = opened >= 0 && syncfs(opened) == 0;   // faster than fsync() for each of hundreds of files
    if (opened >= 0) close(opened);
    if (!isFlushed) throw std::runtime_error("can't write all files in " + folder.string());
}

// Called after an error, to tell a full disk from missing permissions.
bool Files::IsDiskFull() {
    constexpr std::uintmax_t enough = 1 << 20;   // 1 MB
    std::error_code error;
    const fs::space_info space = fs::space(DataFolder(), error);
    return !error && space.available < enough;
}

// Renames a damaged file, so that a new one can replace it. Returns its new path, or the old one if it can't be renamed.
fs::path Files::SetAside(const fs::path& path) {
    const fs::path aside = fmt::format("{}.damaged-{}", path.string(), Clock::GetUnixMilliseconds());
    std::error_code error;
    fs::rename(path, aside, error);
    return error ? path : aside;
}

}  // namespace Engine
