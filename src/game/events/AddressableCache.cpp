#include "game/events/AddressableCache.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "game/content/AddressableManager.h"
#include "game/foundation/extensions/Int64Extension.h"
#include "game/foundation/hub/DataFramework.h"

namespace Corvex {
namespace {

// Adds `others` to the list, except for null and for addresses that the list already contains.
void AddNew(Addressables& list, const Addressables& others) {
    for (const Addressable& addressable : others) {
        const auto isSame = [&](const Addressable& known) { return known->GetAddress() == addressable->GetAddress(); };
        if (addressable && std::ranges::none_of(list, isSame)) list.push_back(addressable);
    }
}

}  // namespace

bool AddressableCache::IsCached(const Addressable& addressable) const {
    const auto asset = cachedAssets->find(addressable->GetAddress());
    return asset != cachedAssets->end() && asset->second;
}

// Checks whether the art is on the device. IsCached() returns the result as soon as it is known.
void AddressableCache::StartCheck(const Addressable& addressable) {
    if (IsCached(addressable)) return;
    const auto saveResult = [assets = cachedAssets, address = addressable->GetAddress()](std::optional<bool> areCached) {
        (*assets)[address] = areCached == true;   // the result is empty if it is unknown
    };
    DataFramework::Get<AddressableManager>()->AreAllBundlesCached({addressable}, saveResult);
}

// Returns true from one day before the item starts until one day after it ends.
bool AddressableCache::ShouldBeOnDevice(const CorvexConfigurable& item) {
    using Extension::Int64Extension;
    constexpr std::int64_t oneDay = std::chrono::milliseconds(std::chrono::days(1)).count();
    const std::int64_t now = Engine::Clock::GetUnixMilliseconds();
    const auto [start, end] = item.GetTimestamps(/*startedTimestamp=*/{});   // invalid if the item has no start or no end
    const bool isLongOver = Int64Extension::IsValidEpochMs(end) && end + oneDay <= now;
    const bool startsMuchLater = Int64Extension::IsValidEpochMs(start) && start - oneDay >= now;
    return !isLongOver && !startsMuchLater;
}

// Runs on each occasion on which offers or micro events can appear. Downloads their art in advance, so that players never have to
// wait for it, and deletes the art of items that are over. The player already has the items in `available`, so their art stays.
void AddressableCache::DownloadAndDeleteArt(const Items& items, const Items& available) {
    Addressables toDownload, toDelete;
    for (const CorvexConfigurable* item : available) AddNew(toDownload, GetAllAddressable(*item));
    for (const CorvexConfigurable* item : items) {
        AddNew(ShouldBeOnDevice(*item) ? toDownload : toDelete, GetAllAddressable(*item));
    }
    // Several items can use the same art.
    std::erase_if(toDelete, [&](const Addressable& art) {
        return std::ranges::find(toDownload, art->GetAddress(), &BaseAddressable::GetAddress) != toDownload.end();
    });

    const auto download = [toDownload] {
        if (!toDownload.empty()) DataFramework::Get<AddressableManager>()->CacheBundles(toDownload);
    };
    if (toDelete.empty()) return download();
    DataFramework::Get<AddressableManager>()->ClearCache(toDelete, /*callback=*/download);   // first makes room on the device
}

}  // namespace Corvex
