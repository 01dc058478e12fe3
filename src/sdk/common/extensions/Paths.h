#pragma once

#include <filesystem>

namespace Vantor::CommonSdk {

// The absolute path without "." and "..".
std::filesystem::path ToCanonicalPath(const std::filesystem::path& path);
bool EqualsPath(const std::filesystem::path& path, const std::filesystem::path& other);   // ignores case

// Sets the modification time of a file to now. Creates an empty file if it doesn't exist. Returns false on failure.
bool TouchFile(const std::filesystem::path& file);
// Returns the modification time of a file in Unix milliseconds.
std::int64_t GetWriteTime(const std::filesystem::path& file);

bool IsEmptyDirectory(const std::filesystem::path& folder);   // true if there are no files, even in subfolders

}  // namespace Vantor::CommonSdk
