#pragma once

#include <map>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "game/config/liveops/CorvexConfigurable.h"
#include "game/content/BaseAddressable.h"

namespace Corvex {

// Downloads the art of offers and micro events one day before they start, and deletes it one day after they end. Items are
// only offered once their art is on the device, so players never wait for a download.
class AddressableCache {
public:
    using Items = std::vector<const CorvexConfigurable*>;

    virtual ~AddressableCache() = default;

    // Downloads and deletes art as necessary. Never deletes the art of `available` items.
    void DownloadAndDeleteArt(const Items& items, const Items& available);

    // IsCached() returns true if an earlier check has found the art on the device. StartCheck() starts such a check, unless the art
    // was already found. It doesn't download anything.
    bool IsCached(const Addressable& addressable) const;
    void StartCheck(const Addressable& addressable);

protected:
    virtual Addressable GetAddressable(const CorvexConfigurable& item) const = 0;   // may be null
    virtual Addressables GetAllAddressable(const CorvexConfigurable& item) const { return {GetAddressable(item)}; }

private:
    static bool ShouldBeOnDevice(const CorvexConfigurable& item);

    // The results of the checks. The key is an address. Shared with the checks, which may finish after this object is destroyed.
    std::shared_ptr<std::map<std::string, bool>> cachedAssets = std::make_shared<std::map<std::string, bool>>();
};

}  // namespace Corvex
