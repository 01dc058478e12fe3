#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Corvex {

// Names a piece of content that may be downloaded: the address under which the catalogs list it, in lower case, and those
// of its parts. Two with the same address are equal, whatever their classes.
class BaseAddressable {
public:
    explicit BaseAddressable(const std::string& address);
    virtual ~BaseAddressable() = default;

    const std::string& GetAddress() const { return baseAddress; }
    virtual std::vector<std::string> GetAdditionalAddresses() const { return {}; }   // further packages
    virtual std::vector<std::string> GetAssetAddresses() const { return {}; }        // single assets
    virtual void OnAssetsReleased() const {}

    bool operator==(const BaseAddressable& other) const { return baseAddress == other.baseAddress; }

protected:
    std::string AddAddress(std::string_view path) const;   // wholly in lower case

    std::string baseAddress;
};

using Addressable = std::shared_ptr<const BaseAddressable>;
using Addressables = std::vector<Addressable>;

}  // namespace Corvex
