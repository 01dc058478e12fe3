#include "sdk/common/extensions/Paths.h"

#include <unicode/uchar.h>
#include <unicode/unistr.h>

#include <fstream>

#include "engine/core/Clock.h"

namespace fs = std::filesystem;

namespace Vantor::CommonSdk {

fs::path ToCanonicalPath(const fs::path& path) {
    const fs::path whole = fs::absolute(path).lexically_normal();
    return whole.has_filename() || whole == whole.root_path() ? whole : whole.parent_path();   // "a/" becomes "a"
}

bool EqualsPath(const fs::path& path, const fs::path& other) {
    const auto read = [](const fs::path& from) { return icu::UnicodeString::fromUTF8(ToCanonicalPath(from).string()); };
    return read(path).caseCompare(read(other), U_FOLD_CASE_DEFAULT) == 0;
}

// Sets the modification time of a file to now. Creates an empty file if it doesn't exist. Returns false on failure.
bool TouchFile(const fs::path& file) {
    std::error_code error;
    if (!fs::exists(file, error) && !std::ofstream(file)) return false;
    fs::last_write_time(file, fs::file_time_type::clock::from_sys(Engine::Clock::GetUtc()), error);
    return !error;
}

std::int64_t GetWriteTime(const fs::path& file) {
    const auto time = fs::file_time_type::clock::to_sys(fs::last_write_time(file));
    return std::chrono::floor<std::chrono::milliseconds>(time).time_since_epoch().count();
}

bool IsEmptyDirectory(const fs::path& folder) {
    const fs::recursive_directory_iterator all(folder);
    return std::none_of(begin(all), end(all), [](const fs::directory_entry& entry) { return !entry.is_directory(); });
}

}  // namespace Vantor::CommonSdk
