#pragma once

#include <algorithm>
#include <cctype>
#include <string>
#include <vector>

#include "game/foundation/logging/Assert.h"

namespace Corvex {

// Names a piece of content that may be downloaded: the address under which the catalogs list it, in lower case, and those
// of its parts.
class BaseAddressable {
public:
    explicit BaseAddressable(std::string address) : baseAddress(std::move(address)) {
        Assertions::Assert::IsFalse(baseAddress.empty());
        std::ranges::transform(baseAddress, baseAddress.begin(),
                               [](unsigned char letter) { return std::tolower(letter); });
    }
    virtual ~BaseAddressable() = default;

    const std::string& GetAddress() const { return baseAddress; }
    virtual std::vector<std::string> GetAdditionalAddresses() const { return {}; }   // further packages
    virtual std::vector<std::string> GetAssetAddresses() const { return {}; }        // single assets

protected:
    std::string baseAddress;
};

}  // namespace Corvex
