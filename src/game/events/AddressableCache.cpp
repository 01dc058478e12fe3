#include "game/events/AddressableCache.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "game/content/AddressableManager.h"
#include "game/foundation/extensions/Int64Extension.h"
#include "game/foundation/hub/DataFramework.h"

namespace Corvex {
namespace {

bool Contains(const Addressables& list, const Addressable& art) {
    return std::ranges::find(list, art->GetAddress(), &BaseAddressable::GetAddress) != list.end();
}

// Adds `others` to the list, except for null and for addresses that the list already contains.
void AddNew(Addressables& list, const Addressables& others) {
    for (const Addressable& art : others) {
        if (art && !Contains(list, art)) list.push_back(art);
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

// Offers and small events have their own pictures ("art"), which aren't installed with the game. This function downloads the art of
// all that run now or start soon, so that players never wait for it, and deletes the art of all others. `items` are all offers or
// events in the calendar. The player has those in `available`, so their art stays, even if their end date has passed.
void AddressableCache::DownloadAndDeleteArt(const Items& items, const Items& available) {
    Addressables toDownload, toDelete;
    for (const CorvexConfigurable* item : available) AddNew(toDownload, GetAllAddressable(*item));
    for (const CorvexConfigurable* item : items) {
        Addressables& list = ShouldBeOnDevice(*item) ? toDownload : toDelete;
        AddNew(list, GetAllAddressable(*item));
    }
    // Several items can have the same art. Keep it as long as one of them needs it.
    std::erase_if(toDelete, [&](const Addressable& art) { return Contains(toDownload, art); });

    const auto download = [toDownload] {
        if (!toDownload.empty()) DataFramework::Get<AddressableManager>()->CacheBundles(toDownload);
    };
    if (toDelete.empty()) {
        download();
    } else {
        // Delete first, because the device may not have enough space for both.
        DataFramework::Get<AddressableManager>()->ClearCache(toDelete, /*callback=*/download);
    }
}

}  // namespace Corvex
