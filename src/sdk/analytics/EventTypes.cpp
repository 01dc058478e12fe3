#include "sdk/analytics/EventTypes.h"

#include <fmt/format.h>

namespace vn::analytics::event {

std::string UUID::ToString() const {
    std::string text;
    for (const std::uint8_t byte : bytes) text += fmt::format("{:02X}", byte);
    return text;
}

}  // namespace vn::analytics::event
