#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <utility>
#include <variant>
#include <vector>

// Types for the fields of event records, in addition to strings, numbers, enums, std::vector and std::optional.
namespace vn::analytics::event {

struct AvroBytes {
    std::string bytes;
    bool operator==(const AvroBytes&) const = default;
};

template <class T>
using AvroMap = std::vector<std::pair<std::string, T>>;   // keeps the order of its entries

struct TestUUID {
    static constexpr bool isInternal = true;

    std::array<std::uint8_t, 16> bytes = {};
};

}  // namespace vn::analytics::event
