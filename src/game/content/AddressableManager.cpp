#include "game/content/AddressableManager.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/core/Enum.h"
#include "engine/core/Log.h"
#include "engine/core/Strings.h"
#include "engine/graphics/LateSprites.h"
#include "engine/platform/Platform.h"
#include "game/content/ContentTypes.h"
#include "game/foundation/logging/Assert.h"
#include "game/words/PoolableEventGroupTags.h"

namespace Corvex {

using Assertions::Assert;
using Engine::NextFrame;
using Engine::LateSprites;
using Engine::SceneObject;
using Zuzivaz::PoolableEventGroupTags;

// --- Initialization

void AddressableManager::OnCreate() {
    const auto add = [this]<class Kind>(std::unique_ptr<Kind> kind) {
        const std::string& type = kind->GetAssetName();
        Engine::Guard([&] { kind->rawAsset = ContentType::Get(type).load(type); }, type);
        fallbackAddressables[typeid(Kind)] = std::move(kind);
    };
    add(std::make_unique<AllLevelsAddressable>());
    add(std::make_unique<AvatarsProviderAddressable>());
    add(std::make_unique<LocalizationAddressable>());

    content.transformAddress = [this](std::string address) {
        const auto& [isEnabled, from, to] = internalIdTransform;
        const auto at = isEnabled ? address.find(from) : std::string::npos;
        return at == std::string::npos ? address : address.replace(at, from.size(), to);
    };
    // If the first download of the catalog fails at the changed address, go back to the built-in address.
    content.catalogMissed = [this] {
        if (!isInitialized) internalIdTransform = {};
    };
}

Engine::Routine AddressableManager::Start() {
    StartRoutine(Initialize());
    co_await NextFrame{};
}

Engine::Routine AddressableManager::Initialize() {
    const ContentHandle catalogs = content.Initialize();
    co_await Engine::Until{[catalogs] { return catalogs.IsDone(); }};
    co_await Engine::Until{[this] { return InitializationRequirementsFulfilled(); }};
    isInitialized = true;
    FetchFallbackUpdates();
}

void AddressableManager::FetchFallbackUpdates() {
    for (const auto& [type, fallback] : fallbackAddressables) {
        if (content.MayRenew(fallback->GetAddressableAddress())) StartRoutine(Renew(*fallback));
    }
}

// Loads the version that is on the device. Then downloads the latest version, unless the phone uses mobile data, and replaces
// the loaded version.
Engine::Routine AddressableManager::Renew(FallbackAddressable& fallback) {
    const std::string address = fallback.GetAddressableAddress();
    const auto take = [&fallback](const ContentHandle& handle) {
        const std::any fresh = handle.GetResult();
        const bool hasSameType = !fallback.rawAsset.has_value() || fresh.type() == fallback.rawAsset.type();
        if (hasSameType) fallback.rawAsset = fresh;
        else Engine::Log::Error("{} has the wrong type in its downloaded version", fallback.GetAddressableAddress());
    };
    ReleaseAssets({address});   // otherwise Load() would return the version that is already loaded
    co_await Load({address, false, 0, DefaultTimeout}, take, {}, {});
    const ContentHandle size = content.GetDownloadSize({address});
    co_await Engine::Until{[size] { return size.IsDone(); }};
    if (!size.HasSucceeded() || size.GetResult<std::int64_t>() < 1 || !Engine::Platform::IsOnWifi()) co_return;
    const ContentHandle download = content.Download({address});
    co_await Engine::Until{[download] { return download.IsDone(); }};
    if (!download.HasSucceeded()) co_return;
    ReleaseAssets({address});
    co_await Load({address, false, 0, DefaultTimeout}, take, {}, {});
}

void AddressableManager::CheckForCatalogUpdates(std::function<void(ContentStatus)> callback) {
    if (std::exchange(isCheckingForUpdates, true)) return;
    content.UpdateCatalog().OnCompleted([this, callback = std::move(callback)](const ContentHandle& check) {
        isCheckingForUpdates = false;
        const bool isNew = check.HasSucceeded() && check.GetResult<bool>();
        if (callback) callback(check.HasSucceeded() && !isNew ? ContentStatus::None : check.GetStatus());
        if (!isNew) return;
        catalogUpdated();
        FetchFallbackUpdates();
    });
}

void AddressableManager::OnFocus(bool hasFocus) {
    if (hasFocus && isInitialized && PreDownloadRequirementsFulfilled()) CacheBundles(GetAddressablesToPreload());
}

void AddressableManager::OnLowMemory() {
    for (const ContentHandle& handle : std::set(handles)) {
        if (handle.IsDone()) ReleaseCompleted(handle);
    }
    const auto toStay = GetAllAddressesToStay();
    std::vector<std::string> releasable;
    for (const auto& [address, handle] : assetsHandles) {
        if (!toStay.contains(address) && IsLowMemoryReleasableKey(address)) releasable.push_back(address);
    }
    ReleaseAssets(releasable);
    for (const auto& [address, handle] : std::map(prewarmHandles)) ReleasePrewarmed(address);
}

void AddressableManager::OnUpdate() {
    content.Step();
    const double now = Engine::Clock::GetUnscaledTime();
    const auto timeouts = handleTimeouts;
    for (const auto& [handle, end] : timeouts) {
        if (end > now && !handle.IsDone()) continue;
        if (!handle.IsDone()) content.Release(handle);
        handleTimeouts.erase(handle);
    }
    const auto isOver = [](const ContentHandle& handle) {
        return !handle.IsValid() || ContentSystem::HasLostInstance(handle);
    };
    std::erase_if(handles, isOver);
    std::erase_if(assetsHandles, [&](const auto& each) { return isOver(each.second); });
    std::erase_if(prewarmHandles, [&](const auto& each) { return isOver(each.second); });
}

bool AddressableManager::HasAtlasLabelForKey(std::string key) const {
    std::ranges::replace(key, '[', '_');
    key.erase(key.find_last_not_of(']') + 1);
    return HasKey(key);
}

// --- Loading

Engine::Routine AddressableManager::Load(Request request, Give give, ContentMissing errorCallback,
                                         ContentHandleAvailable handleAvailableCallback) {
    Assert::IsFalse(request.address.empty(), "an address is missing");
    co_await Engine::Until{[this] { return isInitialized; }};
    for (int attempt = 0;; ++attempt) {
        const ContentHandle handle = GetHandle(request.address, request.instantiates, request.timeout, false);
        if (handleAvailableCallback) handleAvailableCallback(handle);
        co_await Engine::Until{[handle] { return handle.IsDone(); }};
        if (handle.HasSucceeded()) {
            give(handle);
            co_return;
        }
        if (request.retryCount != -1 && attempt >= request.retryCount) break;
        co_await NextFrame{};   // prevents an endless loop if an attempt fails immediately
    }
    if (errorCallback) errorCallback();
}

Engine::Routine AddressableManager::LoadAll(std::vector<std::string> addresses, std::function<void(bool)> callback,
                                            double timeout, bool onlyListed) {
    co_await Engine::Until{[this] { return isInitialized; }};
    if (onlyListed) std::erase_if(addresses, [this](const std::string& address) { return !HasKey(address); });
    std::set<ContentHandle> all;
    for (const std::string& address : addresses) all.insert(GetHandle(address, false, timeout, true));
    co_await Engine::Until{[all] { return std::ranges::all_of(all, &ContentHandle::IsDone); }};
    if (callback) callback(std::ranges::all_of(all, &ContentHandle::HasSucceeded));
}

ContentHandle AddressableManager::GetHandle(const std::string& address, bool instantiates, double timeout,
                                            bool isPrewarming) {
    const auto loaded = assetsHandles.find(address);
    if (loaded != assetsHandles.end() && loaded->second.IsValid() && !ContentSystem::HasLostInstance(loaded->second)) {
        ReleasePrewarmed(address);
        return loaded->second;
    }
    if (const auto ahead = prewarmHandles.find(address); ahead != prewarmHandles.end() && !instantiates) {
        const ContentHandle handle = ahead->second;
        if (handle.IsValid()) {
            if (!isPrewarming) {
                prewarmHandles.erase(ahead);
                assetsHandles[address] = handle;
            }
            return handle;
        }
    }

    const ContentHandle handle = instantiates ? content.Instantiate(address) : content.Load(address);
    RegisterTimeout(handle, timeout);
    if (isPrewarming) {
        prewarmHandles.insert_or_assign(address, handle);
    } else {
        assetsHandles.insert_or_assign(address, handle);
    }
    handle.OnCompleted([=, this](const ContentHandle& completed) {
        if (!completed.HasSucceeded()) {
            const auto loaded = assetsHandles.find(address);
            if (loaded != assetsHandles.end() && loaded->second == completed) assetsHandles.erase(loaded);
            const auto ahead = prewarmHandles.find(address);
            if (ahead != prewarmHandles.end() && ahead->second == completed) prewarmHandles.erase(ahead);
        } else if (!isPrewarming) {
            ReleasePrewarmed(address);   // the prewarmed asset has kept the package in memory until now
        }
    });
    return handle;
}

void AddressableManager::RegisterTimeout(const ContentHandle& handle, double timeout) {
    if (timeout < 1) return;
    handleTimeouts.emplace(handle, Engine::Clock::GetUnscaledTime() + timeout);
}

void AddressableManager::PreWarmAssets(std::vector<std::string> addresses, std::function<void(bool)> callback,
                                       double timeout) {
    StartRoutine(LoadAll(std::move(addresses), std::move(callback), timeout, false));
}

void AddressableManager::PreWarmAssets(const Addressables& kinds, std::function<void(bool)> callback) {
    std::vector<std::string> addresses;
    for (const Addressable& kind : kinds) std::ranges::copy(kind->GetAssetAddresses(), std::back_inserter(addresses));
    StartRoutine(LoadAll(std::move(addresses), std::move(callback), DefaultTimeout, true));
}

bool AddressableManager::IsPreWarmed(const std::string& address) const {
    return prewarmHandles.contains(address) || assetsHandles.contains(address);
}

// --- Release

void AddressableManager::ReleasePrewarmed(const std::string& address) {
    const auto ahead = prewarmHandles.find(address);
    if (ahead == prewarmHandles.end()) return;
    const ContentHandle handle = ahead->second;
    prewarmHandles.erase(ahead);
    content.Release(handle);
}

void AddressableManager::ReleaseAssets(const std::vector<std::string>& addresses) {
    for (const std::string& address : addresses) {
        const auto ahead = prewarmHandles.find(address);
        if (ahead != prewarmHandles.end() && ahead->second.IsDone()) ReleasePrewarmed(address);
        const auto loaded = assetsHandles.find(address);
        if (loaded == assetsHandles.end() || !loaded->second.IsDone()) continue;
        const ContentHandle handle = loaded->second;
        assetsHandles.erase(loaded);
        content.Release(handle);
    }
}

void AddressableManager::ReleaseAssets(const Addressables& kinds) {
    for (const Addressable& kind : kinds) ReleaseAssets(kind->GetAssetAddresses());
    for (const Addressable& kind : kinds) kind->OnAssetsReleased();
}

void AddressableManager::ReleaseAtlasAssets(const std::vector<std::string>& prefixes) {
    std::vector<std::string> addresses;
    const auto add = [&](const auto& table) {
        for (const auto& [address, handle] : table) {
            const auto begins = [&](const std::string& prefix) { return address.starts_with(prefix); };
            if (std::ranges::any_of(prefixes, begins)) addresses.push_back(address);
        }
    };
    add(prewarmHandles);
    add(assetsHandles);
    ReleaseAssets(addresses);
}

void AddressableManager::ReleaseInstance(SceneObject& instance) {
    for (const auto& [address, handle] : assetsHandles) {
        if (ContentSystem::GetInstance(handle) == &instance) return content.Release(handle);
    }
    instance.Destroy();
}

void AddressableManager::ReleaseCompleted(const ContentHandle& handle) {
    if (handles.erase(handle) > 0) content.Release(handle);
}

// --- Packages

std::set<std::string> AddressableManager::GetKnownBundles(const Addressables& kinds) const {
    std::set<std::string> keys;
    for (const Addressable& kind : kinds) {
        keys.insert(kind->GetAddress());
        for (const std::string& address : kind->GetAdditionalAddresses()) keys.insert(address);
    }
    std::erase_if(keys, [this](const std::string& key) { return !HasKey(key); });
    return keys;
}

void AddressableManager::AreAllBundlesCached(const Addressables& kinds, std::function<void(std::optional<bool>)> callback,
                                             double timeout) {
    const auto keys = GetKnownBundles(kinds);
    if (keys.empty()) return callback(std::nullopt);
    const ContentHandle size = content.GetDownloadSize(keys);
    handles.insert(size);
    RegisterTimeout(size, timeout);
    size.OnCompleted([=, this](const ContentHandle& completed) {
        callback(completed.HasSucceeded() ? std::optional(completed.GetResult<std::int64_t>() < 1) : std::nullopt);
        ReleaseCompleted(completed);
    });
}

bool AddressableManager::HasNewer(const BaseAddressable& kind) const {
    return std::ranges::any_of(kind.GetAssetAddresses(), [this](const std::string& address) {
        const auto loaded = assetsHandles.find(address);
        return loaded != assetsHandles.end() && content.HasNewer(address, loaded->second);
    });
}

std::optional<ContentHandle> AddressableManager::CacheBundles(const Addressables& kinds, double timeout,
                                                              bool autoRelease) {
    const auto keys = GetKnownBundles(kinds);
    if (keys.empty()) return std::nullopt;
    const ContentHandle download = content.Download(keys);
    handles.insert(download);
    RegisterTimeout(download, timeout);
    if (autoRelease) download.OnCompleted([this](const ContentHandle& completed) { ReleaseCompleted(completed); });
    return download;
}

std::set<std::string> AddressableManager::GetAllAddressesToStay() const {
    std::set<std::string> addresses = GetAddressesToStay();
    for (const auto& [kind, fallback] : fallbackAddressables) addresses.insert(fallback->GetAddressableAddress());
    for (const IAddressesRegister* each : addressesRegisters) addresses.merge(each->GetDynamicAddressesToStay());
    return addresses;
}

// Packages stay on the device if any of their content is loaded or must be kept.
void AddressableManager::ClearCache(const Addressables& kinds, std::function<void()> callback) {
    const auto keys = GetKnownBundles(kinds);
    ReleaseAssets(kinds);
    Clear(keys, std::move(callback));
}

void AddressableManager::ClearCache(std::function<void()> callback) {
    const auto toStay = GetAllAddressesToStay();
    std::set<std::string> keys;
    std::vector<std::string> assets;
    for (const auto& [key, entry] : content.GetCatalog().entries) {
        keys.insert(key);
        if (!toStay.contains(key)) assets.push_back(key);
    }
    ReleaseAssets(assets);
    Clear(keys, std::move(callback));
}

void AddressableManager::Clear(const std::set<std::string>& keys, std::function<void()> callback) {
    content.ClearCache(keys, GetAllAddressesToStay()).OnCompleted([callback = std::move(callback)](const auto&) {
        if (callback) callback();
    });
}

void AddressableManager::ClearCitiesCache() { content.DeleteOutdated(); }

std::optional<ContentHandle> AddressableManager::GetPreDownloadContentHandle() {
    return CacheBundles(GetAddressablesToPreload());
}

std::optional<ContentHandle> AddressableManager::GetDownloadDependenciesHandle() {
    return CacheBundles(GetAddressablesToDownload(), DefaultTimeout, false);
}

ContentHandle AddressableManager::GetGetDownloadSizeHandle(const std::string& key, double timeout) {
    const ContentHandle size = content.GetDownloadSize({key});
    handles.insert(size);
    RegisterTimeout(size, timeout);
    return size;
}

// --- Pictures of popups

std::vector<std::string> AddressableManager::GetPopupAtlases(PoolableEventGroupTags group) {
    std::vector<std::string> tags = LateSprites::GetTags();
    const std::string prefix = "PU_" + Engine::ToName(group);
    std::erase_if(tags, [&](const std::string& tag) { return !tag.starts_with(prefix); });
    return tags;
}

// Calls the callback after all atlases have loaded or failed. If an atlas has failed, the popup opens without those pictures.
void AddressableManager::LoadPUAtlas(PoolableEventGroupTags group, std::string_view, std::function<void()> callback) {
    const auto tags = GetPopupAtlases(group);
    if (tags.empty()) return callback ? callback() : void();
    ++lateAtlasesUsage[group];
    const auto rest = std::make_shared<std::size_t>(tags.size());
    const auto pass = [rest, callback = std::move(callback)] {
        if (--*rest == 0 && callback) callback();
    };
    for (const std::string& tag : tags) {
        const auto bind = [=, this](const std::shared_ptr<const SpriteAtlas>& atlas) {
            if (lateAtlasesUsage[group] > 0) LateSprites::Bind(tag, atlas->pack.get());
            pass();
        };
        LoadAddressableAsset<SpriteAtlas>(Engine::ToLower(tag), bind, pass);
    }
}

void AddressableManager::ReleasePUAtlas(PoolableEventGroupTags group, std::string_view) {
    int& usage = lateAtlasesUsage[group];
    if (usage == 0 || --usage > 0) return;
    for (const std::string& tag : GetPopupAtlases(group)) {
        LateSprites::Bind(tag, nullptr);
        ReleaseAssets({Engine::ToLower(tag)});
    }
}

void AddressableManager::PrepareFTUEs(std::function<void()> callback) {
    ++ftuesUsage;
    // If no catalog lists the atlas, its pictures are part of the game, and there is nothing to load.
    if (!HasKey(FTUEsAtlasLabel)) return callback ? callback() : void();
    LoadAddressableAsset<SpriteAtlas>(FTUEsAtlasLabel, [callback](const auto&) { if (callback) callback(); }, callback);
}

void AddressableManager::CompleteFTUEs() {
    if (ftuesUsage > 0 && --ftuesUsage == 0) ReleaseAtlasAssets({FTUEsAtlasLabel});
}

}  // namespace Corvex
