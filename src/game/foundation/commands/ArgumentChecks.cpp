#include "game/foundation/commands/ArgumentChecks.h"

#include <fmt/format.h>

#include <stdexcept>

namespace CommandLibrary {

void ThrowArgumentNull(std::string_view argumentName) {
    throw std::invalid_argument(fmt::format("{} is missing", argumentName));
}

void ThrowArgumentOutOfRange(std::string_view argumentName, double value, std::string_view message) {
    throw std::out_of_range(fmt::format("{} ({}: {})", message, argumentName, value));
}

}  // namespace CommandLibrary
