#pragma once

#include <cstdint>
#include <string_view>

namespace Levels {

// The result must be the same on every machine, because it is saved in level files.
constexpr std::uint64_t Hash(std::string_view text) {
    std::uint64_t hash = 14695981039346656037u;
    for (const char c : text) hash = (hash ^ static_cast<unsigned char>(c)) * 1099511628211u;
    return hash;
}

}  // namespace Levels
