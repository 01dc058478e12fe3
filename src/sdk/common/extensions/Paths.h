#pragma once

#include <filesystem>

namespace Vantor::CommonSdk {

// The absolute path without "." and "..".
std::filesystem::path ToCanonicalPath(const std::filesystem::path& path);
bool EqualsPath(const std::filesystem::path& path, const std::filesystem::path& other);   // ignoring case

// Marks a file as written now, and makes an empty one where there is none. Tells whether it could.
bool TouchFile(const std::filesystem::path& file);
// The time of a file as the SDKs' clock counts: in Unix milliseconds.
std::int64_t GetWriteTime(const std::filesystem::path& file);

bool IsEmptyDirectory(const std::filesystem::path& folder);   // there are no files, however deep

}  // namespace Vantor::CommonSdk
