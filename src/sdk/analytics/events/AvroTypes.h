#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <utility>
#include <variant>
#include <vector>

// The types that event records are made of, beside texts, numbers, lists and enumerations. What may be absent is optional.
namespace vn::analytics::event {

struct AvroBytes {
    std::string bytes;
    bool operator==(const AvroBytes&) const = default;
};

template <class T>
using AvroMap = std::vector<std::pair<std::string, T>>;   // keeps its order

struct TestUUID {
    static constexpr bool isInternal = true;

    std::array<std::uint8_t, 16> bytes = {};
};

}  // namespace vn::analytics::event
