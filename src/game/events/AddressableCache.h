#pragma once

#include <map>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "game/config/liveops/CorvexConfigurable.h"
#include "game/content/BaseAddressable.h"

namespace Corvex {

// Brings the art of offers and events to the device a day before they start, and clears it a day after they ended, so
// that none waits for a download. What is not there yet is not offered.
class AddressableCache {
public:
    using Items = std::vector<const CorvexConfigurable*>;

    virtual ~AddressableCache() = default;

    void Prepare(const Items& items, const Items& active);    // the art of active ones stays in any case
    bool Cache(const Addressable& addressable);               // asks whether it is there; gives what is known so far
    bool IsCached(const Addressable& addressable) const;

protected:
    virtual Addressable GetAddressable(const CorvexConfigurable& item) const = 0;   // may be none
    virtual Addressables GetAllAddressable(const CorvexConfigurable& item) const { return {GetAddressable(item)}; }

private:
    static bool ShouldAddToCache(const CorvexConfigurable& item);

    std::shared_ptr<std::map<std::string, bool>> cachedAssets = std::make_shared<std::map<std::string, bool>>();
};

}  // namespace Corvex
