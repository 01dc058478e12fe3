#include "engine/platform/Files.h"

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

fs::path FindDataFolder() {
    if (const char* chosen = std::getenv("LANTERN_HARBOR_DATA")) return chosen;
    const char* data = std::getenv("XDG_DATA_HOME");
    if (data && fs::path(data).is_absolute()) return fs::path(data) / "lantern-harbor";   // others count as not set
    const char* home = std::getenv("HOME");
    return fs::path(home ? home : ".") / ".local/share/lantern-harbor";
}

fs::path& DataFolder() {
    static fs::path folder = FindDataFolder();
    return folder;
}

}  // namespace

fs::path Files::GetDataFolder() {
    fs::create_directories(DataFolder());
    return DataFolder();
}

void Files::SetDataFolder(const fs::path& folder) { DataFolder() = folder; }

fs::path Files::GetTemporaryFolder() {
    const fs::path folder = GetDataFolder() / "temporary";
    fs::create_directories(folder);
    return folder;
}

std::optional<std::string> Files::Read(const fs::path& path) {
    std::error_code error;
    if (!fs::is_regular_file(path, error)) return std::nullopt;
    std::ifstream file(path, std::ios::binary);
    std::string bytes(std::istreambuf_iterator<char>(file), {});
    if (!file) throw std::runtime_error("can't read " + path.string());
    return bytes;
}

void Files::Write(const fs::path& path, std::string_view bytes) {
    static std::atomic<int> count = 0;   // two threads may write the same file
    const fs::path draft = path.parent_path() / fmt::format(".draft-{}-{}", getpid(), ++count);
    std::ofstream file(draft, std::ios::binary);
    file.write(bytes.data(), static_cast<std::streamsize>(bytes.size()));
    file.close();
    if (!file) {
        std::error_code error;
        fs::remove(draft, error);
        throw std::runtime_error("can't write " + path.string());
    }
    fs::rename(draft, path);
}

fs::path Files::SetAside(const fs::path& path) {
    const fs::path aside = fmt::format("{}.damaged-{}", path.string(), Clock::GetUnixMilliseconds());
    fs::rename(path, aside);
    return aside;
}

}  // namespace Engine
