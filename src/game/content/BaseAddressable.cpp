#include "game/content/BaseAddressable.h"

#include <algorithm>

#include "game/foundation/logging/Assert.h"

namespace Corvex {
namespace {

std::string ToLower(std::string text) {
    std::ranges::transform(text, text.begin(), [](unsigned char letter) { return std::tolower(letter); });
    return text;
}

}  // namespace

BaseAddressable::BaseAddressable(const std::string& address) : baseAddress(ToLower(address)) {
    Assertions::Assert::IsFalse(baseAddress.find_first_not_of(' ') == std::string::npos, "an address is missing");
}

std::string BaseAddressable::AddAddress(std::string_view path) const {
    return ToLower(baseAddress + '/' + std::string(path));
}

}  // namespace Corvex
