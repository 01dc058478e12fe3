#pragma once

#include <cstdint>
#include <filesystem>
#include <map>
#include <stdexcept>
#include <string>
#include <string_view>

namespace Corvex {

// Files that travel as one, compressed. The same files always give the same bytes, so that nobody fetches what has not
// changed.
class Package {
public:
    struct Broken : std::runtime_error {   // what it holds can't be read; a disk that can't take it is another error
        using std::runtime_error::runtime_error;
    };
    using Files = std::map<std::string, std::string>;   // content by path

    static std::string Pack(const Files& files);

    // Into a new folder. Nothing is written outside of it, and no more than the bytes that were announced.
    static void Unpack(const std::filesystem::path& package, const std::filesystem::path& folder, std::int64_t size);
    static bool IsWhole(const std::filesystem::path& folder);   // and each file there as it was unpacked

    static std::string GetHash(const std::filesystem::path& file);   // SHA-256, in hexadecimal digits
    static std::string GetHashOf(std::string_view bytes);

    static bool IsName(std::string_view name);   // of a package: small letters, digits, - and _
    static bool IsHash(std::string_view text);
};

}  // namespace Corvex
