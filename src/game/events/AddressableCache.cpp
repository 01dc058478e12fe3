#include "game/events/AddressableCache.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "game/content/AddressableManager.h"
#include "game/foundation/extensions/Int64Extension.h"
#include "game/foundation/hub/DataFramework.h"

namespace Corvex {
namespace {

constexpr double timeout = 30;

void AddNew(Addressables& list, const Addressables& others) {
    for (const Addressable& addressable : others) {
        const auto isSame = [&](const Addressable& of) { return of->GetAddress() == addressable->GetAddress(); };
        if (addressable && std::ranges::none_of(list, isSame)) list.push_back(addressable);
    }
}

}  // namespace

bool AddressableCache::IsCached(const Addressable& addressable) const {
    const auto asset = cachedAssets->find(addressable->GetAddress());
    return asset != cachedAssets->end() && asset->second;
}

bool AddressableCache::Cache(const Addressable& addressable) {
    DataFramework::Get<AddressableManager>()->AreAllBundlesCached(
        {addressable}, [assets = cachedAssets, address = addressable->GetAddress()](std::optional<bool> areCached) {
            (*assets)[address] = areCached == true;
        }, timeout);
    return IsCached(addressable);
}

bool AddressableCache::ShouldAddToCache(const CorvexConfigurable& item) {
    constexpr std::int64_t margin = std::chrono::milliseconds(std::chrono::days(1)).count();
    const std::int64_t now = Engine::Clock::GetUnixMilliseconds();
    const auto [start, end] = item.GetTimestamps({});
    if (Extension::Int64Extension::IsValidEpochMs(end) && end + margin <= now) return false;
    return !Extension::Int64Extension::IsValidEpochMs(start) || start - margin < now;
}

void AddressableCache::Prepare(const Items& items, const Items& active) {
    Addressables toCache, toClear;
    for (const CorvexConfigurable* item : active) AddNew(toCache, GetAllAddressable(*item));
    for (const CorvexConfigurable* item : items)
        AddNew(ShouldAddToCache(*item) ? toCache : toClear, GetAllAddressable(*item));
    std::erase_if(toClear, [&](const Addressable& stale) {
        return std::ranges::find(toCache, stale->GetAddress(), &BaseAddressable::GetAddress) != toCache.end();
    });

    const auto cache = [toCache] {
        if (!toCache.empty()) DataFramework::Get<AddressableManager>()->CacheBundles(toCache, timeout, true);
    };
    if (toClear.empty()) {
        cache();
    } else {
        DataFramework::Get<AddressableManager>()->ClearCache(toClear, cache);
    }
}

}  // namespace Corvex
