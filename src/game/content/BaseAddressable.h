#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Corvex {

// Address of content that may have to be downloaded. Like in the catalogs, addresses are in lower case. Subclasses also know the
// addresses of the content's parts. Objects with the same address are equal, even if their classes differ.
class BaseAddressable {
public:
    explicit BaseAddressable(const std::string& address);
    virtual ~BaseAddressable() = default;

    const std::string& GetAddress() const { return baseAddress; }
    virtual std::vector<std::string> GetAdditionalAddresses() const { return {}; }   // content that is downloaded with this one
    virtual std::vector<std::string> GetAssetAddresses() const { return {}; }        // single assets that can be loaded
    virtual void OnAssetsReleased() const {}

    bool operator==(const BaseAddressable& other) const { return baseAddress == other.baseAddress; }

protected:
    std::string AddAddress(std::string_view path) const;   // returns the address of a part of this content, in lower case

    std::string baseAddress;
};

using Addressable = std::shared_ptr<const BaseAddressable>;
using Addressables = std::vector<Addressable>;

}  // namespace Corvex
