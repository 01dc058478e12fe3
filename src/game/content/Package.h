#pragma once

#include <cstdint>
#include <filesystem>
#include <map>
#include <stdexcept>
#include <string>
#include <string_view>

namespace Corvex {

// A compressed archive of files. The same files always result in the same bytes, so that players
// don't download unchanged packages again.
class Package {
public:
    struct Broken : std::runtime_error {   // the archive is invalid; other exceptions mean, for example, that the disk is full
        using std::runtime_error::runtime_error;
    };
    using Files = std::map<std::string, std::string>;

    static std::string Pack(const Files& files);

    // Unpacks an archive into a new folder. Throws if a file would be outside of this folder, or if
    // the files have more than `maxBytes` bytes.
    static void Unpack(const std::filesystem::path& package, const std::filesystem::path& folder, std::int64_t maxBytes);

    static std::string GetHash(const std::filesystem::path& file);   // SHA-256, in hexadecimal digits
    static std::string GetHashOf(std::string_view bytes);

    static bool IsName(std::string_view name);   // whether this is a valid package name: lower-case letters, digits, - and _
    static bool IsHash(std::string_view text);
};

}  // namespace Corvex
