#include "game/content/BaseAddressable.h"

#include <algorithm>

#include "engine/core/Strings.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex {

BaseAddressable::BaseAddressable(const std::string& address) : baseAddress(Engine::ToLower(address)) {
    Assertions::Assert::IsFalse(baseAddress.find_first_not_of(' ') == std::string::npos, "the address of some content is empty");
}

std::string BaseAddressable::AddAddress(std::string_view path) const {
    return Engine::ToLower(baseAddress + '/' + std::string(path));
}

}  // namespace Corvex
