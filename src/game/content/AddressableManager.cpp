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

namespace {

// Some content, such as the game's texts, comes with the game and can be replaced by newer versions from the server. This function
// makes the game use the version that was just loaded.
void ReplaceAsset(FallbackAddressable& fallback, const ContentHandle& loaded) {
    const std::any newAsset = loaded.GetResult();
    const bool hasSameType = !fallback.rawAsset.has_value() || newAsset.type() == fallback.rawAsset.type();
    if (hasSameType) {
        fallback.rawAsset = newAsset;
    } else {
        Engine::Log::Error("{} has the wrong type in its downloaded version", fallback.GetAddressableAddress());
    }
}

}  // namespace

// --- Initialization

// Called when the game starts, before it downloads anything. Prepares the content that comes with the game, and the downloads.
void AddressableManager::OnCreate() {
    LoadBuiltInVersions();
    // The game downloads a catalog, which lists all other content. The configuration can move this catalog to another address.
    content.transformAddress = [this](std::string address) { return ChangeCatalogAddress(std::move(address)); };
    content.onAddressFailed = [this] {
        const bool isFirstCatalog = !isInitialized;
        if (isFirstCatalog) catalogAddressChange = {};   // the next attempt uses the built-in address
    };
}

// Loads the levels, avatars and texts that come with the game. Renew() can replace them with newer versions from the server.
void AddressableManager::LoadBuiltInVersions() {
    const auto addFallback = [this]<class Kind>(std::unique_ptr<Kind> fallback) {
        const std::string& assetName = fallback->GetAssetName();   // also the name of its type
        Engine::Guard([&] { fallback->rawAsset = ContentType::Get(assetName).load(assetName); }, assetName);   // logs errors
        fallbackAddressables[typeid(Kind)] = std::move(fallback);
    };
    addFallback(std::make_unique<AllLevelsAddressable>());
    addFallback(std::make_unique<AvatarsProviderAddressable>());
    addFallback(std::make_unique<LocalizationAddressable>());
}

// Returns the address from which the catalog of content is downloaded. `address` is the built-in one. The configuration can replace
// a part of it.
std::string AddressableManager::ChangeCatalogAddress(std::string address) const {
    const auto& [isEnabled, from, to] = catalogAddressChange;
    const auto position = isEnabled ? address.find(from) : std::string::npos;
    if (position != std::string::npos) address.replace(position, from.size(), to);
    return address;
}

Engine::Routine AddressableManager::Start() {
    StartRoutine(Initialize());
    co_await NextFrame{};
}

// Opens the catalog, which lists all content, and waits until the subclass is ready, too. From then on, content can be loaded.
Engine::Routine AddressableManager::Initialize() {
    const ContentHandle catalogs = content.Initialize();
    co_await Engine::Until{[catalogs] { return catalogs.IsDone(); }};
    co_await Engine::Until{[this] { return InitializationRequirementsFulfilled(); }};
    isInitialized = true;
    FetchFallbackUpdates();   // looks for newer versions of the content that comes with the game, which needs the catalog
}

// Looks for newer versions of the content that comes with the game.
void AddressableManager::FetchFallbackUpdates() {
    for (const auto& [type, fallback] : fallbackAddressables) {
        if (content.MayRenew(fallback->GetAddressableAddress())) StartRoutine(Renew(*fallback));
    }
}

// The game comes with levels, avatars and texts, but the server may have newer ones. `fallback` is one of these three. First uses
// the newest version that is already on the phone. Then downloads the latest version, and uses that.
Engine::Routine AddressableManager::Renew(FallbackAddressable& fallback) {
    const std::string address = fallback.GetAddressableAddress();
    const auto replaceAsset = [&fallback](const ContentHandle& loaded) { ReplaceAsset(fallback, loaded); };
    const Request request = {.address = address, .instantiates = false, .retryCount = 0, .timeout = DefaultTimeout};
    const ContentMissing ignoreErrors;   // the version that the game has used so far stays in use
    ReleaseAssets({address});            // otherwise Load() would return the version that is already loaded
    co_await Load(request, replaceAsset, ignoreErrors, /*handleAvailableCallback=*/{});

    const ContentHandle missingBytes = content.GetDownloadSize({address});
    co_await Engine::Until{[missingBytes] { return missingBytes.IsDone(); }};
    const bool hasServerNewerVersion = missingBytes.HasSucceeded() && missingBytes.GetResult<std::int64_t>() >= 1;
    const bool mayDownload = Engine::Platform::IsOnWifi();   // the game can go on without this, so it doesn't use mobile data
    if (!hasServerNewerVersion || !mayDownload) co_return;
    const ContentHandle download = content.Download({address});
    co_await Engine::Until{[download] { return download.IsDone(); }};
    if (!download.HasSucceeded()) co_return;
    ReleaseAssets({address});
    co_await Load(request, replaceAsset, ignoreErrors, /*handleAvailableCallback=*/{});
}

// Asks the server for a new catalog of content. `callback` gets None if the catalog hasn't changed. Does nothing, and doesn't call
// `callback`, while another check is running.
void AddressableManager::CheckForCatalogUpdates(std::function<void(ContentStatus)> callback) {
    if (isCheckingForUpdates) return;
    isCheckingForUpdates = true;
    content.UpdateCatalog().OnCompleted([this, callback = std::move(callback)](const ContentHandle& check) {
        isCheckingForUpdates = false;
        const bool isNew = check.HasSucceeded() && check.GetResult<bool>();
        const bool isUnchanged = check.HasSucceeded() && !isNew;
        if (callback) callback(isUnchanged ? ContentStatus::None : check.GetStatus());
        if (!isNew) return;
        catalogUpdated();
        FetchFallbackUpdates();   // the catalog may list newer versions of the levels, avatars and texts that came with the game
    });
}

// When the player comes back to the game, downloads the content that they need next.
void AddressableManager::OnFocus(bool hasFocus) {
    if (hasFocus && isInitialized && PreDownloadRequirementsFulfilled()) CacheBundles(GetAddressablesToPreload());
}

// Called if the phone is short of memory. Releases all content that the game can load again when it is needed.
void AddressableManager::OnLowMemory() {
    const auto allDownloads = downloads;   // a copy, because Release() changes the original
    for (const ContentHandle& download : allDownloads) {
        if (download.IsDone()) Release(download);   // the downloaded files stay on the phone
    }
    const auto addressesToStay = GetAllAddressesToStay();   // what the player sees or is about to see
    std::vector<std::string> releasable;
    for (const auto& [address, handle] : usedAssets) {
        if (!addressesToStay.contains(address) && IsLowMemoryReleasableKey(address)) releasable.push_back(address);
    }
    ReleaseAssets(releasable);
    const auto allPrewarmedAssets = prewarmedAssets;   // assets that were loaded in advance, and that nobody has used yet
    for (const auto& [address, handle] : allPrewarmedAssets) ReleasePrewarmed(address);
}

// Runs all loads and downloads. Cancels those that have taken too long, and forgets handles whose content was released, or whose
// object was destroyed.
void AddressableManager::OnUpdate() {
    content.Step();
    const double now = Engine::Clock::GetUnscaledTime();
    const auto timeouts = handleTimeouts;   // a copy, because the loop changes the original
    for (const auto& [handle, timeoutTime] : timeouts) {
        if (timeoutTime > now && !handle.IsDone()) continue;
        if (!handle.IsDone()) content.Release(handle);
        handleTimeouts.erase(handle);
    }
    const auto isGone = [](const ContentHandle& handle) {
        return !handle.IsValid() || ContentSystem::HasLostInstance(handle);
    };
    std::erase_if(downloads, isGone);
    std::erase_if(usedAssets, [&](const auto& each) { return isGone(each.second); });
    std::erase_if(prewarmedAssets, [&](const auto& each) { return isGone(each.second); });
}

// Checks the label of a picture in an atlas. For example, the picture "ftues[hand]" has the label "ftues_hand".
bool AddressableManager::HasAtlasLabelForKey(std::string key) const {
    std::ranges::replace(key, '[', '_');
    key.erase(key.find_last_not_of(']') + 1);
    return HasKey(key);
}

// --- Loading

// Loads one asset, downloading it first if necessary, and passes it to `onLoaded`. Repeats failed attempts `retryCount` times, or
// forever if that is -1. Then calls `errorCallback`.
Engine::Routine AddressableManager::Load(Request request, OnLoaded onLoaded, ContentMissing errorCallback,
                                         ContentHandleAvailable handleAvailableCallback) {
    Assert::IsFalse(request.address.empty(), "an address is missing");
    co_await Engine::Until{[this] { return isInitialized; }};
    for (int attempt = 0;; ++attempt) {
        const ContentHandle handle = GetHandle(request.address, request.instantiates, request.timeout, /*isPrewarming=*/false);
        if (handleAvailableCallback) handleAvailableCallback(handle);
        co_await Engine::Until{[handle] { return handle.IsDone(); }};
        if (handle.HasSucceeded()) {
            onLoaded(handle);
            co_return;
        }
        const bool canRetry = request.retryCount == -1 || attempt < request.retryCount;
        if (!canRetry) break;
        co_await NextFrame{};   // prevents an endless loop if an attempt fails immediately
    }
    if (errorCallback) errorCallback();
}

// Loads assets before they are needed, and tells `callback` whether all of them could be loaded. If `onlyListed` is true, skips
// assets that no catalog lists.
Engine::Routine AddressableManager::PreWarm(std::vector<std::string> addresses, std::function<void(bool)> callback,
                                            double timeout, bool onlyListed) {
    co_await Engine::Until{[this] { return isInitialized; }};
    if (onlyListed) std::erase_if(addresses, [this](const std::string& address) { return !HasKey(address); });
    std::set<ContentHandle> all;
    for (const std::string& address : addresses) {
        all.insert(GetHandle(address, /*instantiates=*/false, timeout, /*isPrewarming=*/true));
    }
    co_await Engine::Until{[all] { return std::ranges::all_of(all, &ContentHandle::IsDone); }};
    if (callback) callback(std::ranges::all_of(all, &ContentHandle::HasSucceeded));
}

// Starts to load an asset, such as a picture or the template of a city's map. If it is already loaded or loading, returns the same
// handle as before. The asset stays in memory until the handle is released.
//
// `instantiates` means that the asset is a template, and that the caller needs an object made from it. `isPrewarming` means that
// the asset is only loaded in advance, and isn't needed yet.
ContentHandle AddressableManager::GetHandle(const std::string& address, bool instantiates, double timeout,
                                            bool isPrewarming) {
    if (const auto loaded = ReuseHandle(address, instantiates, isPrewarming)) return *loaded;

    const ContentHandle handle = instantiates ? content.Instantiate(address) : content.Load(address);
    RegisterTimeout(handle, timeout);
    auto& assets = isPrewarming ? prewarmedAssets : usedAssets;
    assets.insert_or_assign(address, handle);
    handle.OnCompleted([=, this](const ContentHandle& completed) {
        if (!completed.HasSucceeded()) {
            ForgetFailed(address, completed);
        } else if (!isPrewarming) {
            // If a template was loaded in advance, ReuseHandle() couldn't use that, because no object was made from it. So the
            // template has been loaded again, and the first copy isn't needed any more.
            ReleasePrewarmed(address);
        }
    });
    return handle;
}

// Forgets an asset that couldn't be loaded, so that the next request for it tries again.
void AddressableManager::ForgetFailed(const std::string& address, const ContentHandle& failed) {
    for (auto* const handlesByAddress : {&usedAssets, &prewarmedAssets}) {
        const auto found = handlesByAddress->find(address);
        // The other map may contain another attempt to load the same asset, which goes on.
        if (found != handlesByAddress->end() && found->second == failed) handlesByAddress->erase(found);
    }
}

// Returns the handle of an asset that is already loaded or loading, so that it isn't loaded twice. Returns an empty value if there
// is none. Some assets are loaded in advance ("prewarmed"), before the game needs them. They are in `prewarmedAssets` until they
// are used for the first time.
//
// `instantiates` means that the asset is a template, and that the caller needs an object made from it.
std::optional<ContentHandle> AddressableManager::ReuseHandle(const std::string& address, bool instantiates, bool isPrewarming) {
    const auto used = usedAssets.find(address);
    // If a template's object was destroyed, for example with its scene, the handle is useless.
    if (used != usedAssets.end() && used->second.IsValid() && !ContentSystem::HasLostInstance(used->second)) {
        ReleasePrewarmed(address);   // a second handle for the same asset isn't needed
        return used->second;
    }
    if (instantiates) return {};   // prewarming loads a template, but makes no object from it
    const auto prewarmed = prewarmedAssets.find(address);
    if (prewarmed == prewarmedAssets.end() || !prewarmed->second.IsValid()) return {};
    const ContentHandle handle = prewarmed->second;
    if (!isPrewarming) {   // the asset is used from now on
        prewarmedAssets.erase(prewarmed);
        usedAssets[address] = handle;
    }
    return handle;
}

void AddressableManager::RegisterTimeout(const ContentHandle& handle, double timeout) {
    if (timeout < 1) return;
    handleTimeouts.emplace(handle, Engine::Clock::GetUnscaledTime() + timeout);
}

void AddressableManager::PreWarmAssets(std::vector<std::string> addresses, std::function<void(bool)> callback,
                                       double timeout) {
    StartRoutine(PreWarm(std::move(addresses), std::move(callback), timeout, /*onlyListed=*/false));
}

void AddressableManager::PreWarmAssets(const Addressables& addressables, std::function<void(bool)> callback) {
    std::vector<std::string> addresses;
    for (const Addressable& each : addressables) std::ranges::copy(each->GetAssetAddresses(), std::back_inserter(addresses));
    StartRoutine(PreWarm(std::move(addresses), std::move(callback), DefaultTimeout, /*onlyListed=*/true));
}

bool AddressableManager::IsPreWarmed(const std::string& address) const {
    return prewarmedAssets.contains(address) || usedAssets.contains(address);
}

// --- Release

// Releases an asset that was loaded in advance and that nobody has used yet.
void AddressableManager::ReleasePrewarmed(const std::string& address) {
    const auto prewarmed = prewarmedAssets.find(address);
    if (prewarmed == prewarmedAssets.end()) return;
    const ContentHandle handle = prewarmed->second;
    prewarmedAssets.erase(prewarmed);
    content.Release(handle);
}

// Frees the memory of these assets. Assets that are still loading stay.
void AddressableManager::ReleaseAssets(const std::vector<std::string>& addresses) {
    for (const std::string& address : addresses) {
        const auto prewarmed = prewarmedAssets.find(address);
        if (prewarmed != prewarmedAssets.end() && prewarmed->second.IsDone()) ReleasePrewarmed(address);
        const auto loaded = usedAssets.find(address);
        if (loaded == usedAssets.end() || !loaded->second.IsDone()) continue;
        const ContentHandle handle = loaded->second;
        usedAssets.erase(loaded);
        content.Release(handle);
    }
}

void AddressableManager::ReleaseAssets(const Addressables& addressables) {
    for (const Addressable& each : addressables) ReleaseAssets(each->GetAssetAddresses());
    for (const Addressable& each : addressables) each->OnAssetsReleased();
}

// Releases atlases and their pictures. For example, the address of the picture "pageassets[header]" starts with its atlas's address
// "pageassets".
void AddressableManager::ReleaseAtlasAssets(const std::vector<std::string>& prefixes) {
    std::vector<std::string> addresses;
    const auto collectAddresses = [&](const auto& handlesByAddress) {
        for (const auto& [address, handle] : handlesByAddress) {
            const auto isPrefixOfAddress = [&](const std::string& prefix) { return address.starts_with(prefix); };
            if (std::ranges::any_of(prefixes, isPrefixOfAddress)) addresses.push_back(address);
        }
    };
    collectAddresses(prewarmedAssets);
    collectAddresses(usedAssets);
    ReleaseAssets(addresses);
}

// Destroys an object that was made from a loaded template, and releases the template if this manager has loaded it.
void AddressableManager::ReleaseInstance(SceneObject& instance) {
    for (const auto& [address, handle] : usedAssets) {
        const bool hasMadeInstance = ContentSystem::GetInstance(handle) == &instance;
        if (hasMadeInstance) return content.Release(handle);   // also destroys the object. OnUpdate() then forgets the handle
    }
    instance.Destroy();
}

void AddressableManager::Release(const ContentHandle& handle) {
    if (downloads.erase(handle) > 0) content.Release(handle);
}

// --- Packages

// Returns the addresses whose packages contain this content. Skips addresses that no catalog lists.
std::set<std::string> AddressableManager::FindPackageAddresses(const Addressables& addressables) const {
    std::set<std::string> keys;
    for (const Addressable& each : addressables) {
        keys.insert(each->GetAddress());
        for (const std::string& address : each->GetAdditionalAddresses()) keys.insert(address);
    }
    std::erase_if(keys, [this](const std::string& key) { return !HasKey(key); });
    return keys;
}

// Tells `callback` whether the phone already has the current version of all packages for this content. The answer is empty if that
// is unknown, for example because no catalog lists the content.
void AddressableManager::AreAllBundlesCached(const Addressables& addressables, std::function<void(std::optional<bool>)> callback,
                                             double timeout) {
    const auto keys = FindPackageAddresses(addressables);
    if (keys.empty()) return callback(std::nullopt);
    const ContentHandle sizeRequest = content.GetDownloadSize(keys);
    downloads.insert(sizeRequest);
    RegisterTimeout(sizeRequest, timeout);
    sizeRequest.OnCompleted([=, this](const ContentHandle& completed) {
        std::optional<bool> areCached;
        if (completed.HasSucceeded()) areCached = completed.GetResult<std::int64_t>() < 1;   // no bytes are missing
        callback(areCached);
        Release(completed);
    });
}

// Returns true if a newer version of this content has been downloaded since it was loaded.
bool AddressableManager::HasNewerOnDevice(const BaseAddressable& addressable) const {
    return std::ranges::any_of(addressable.GetAssetAddresses(), [this](const std::string& address) {
        const auto loaded = usedAssets.find(address);
        return loaded != usedAssets.end() && content.HasNewerOnDevice(address, loaded->second);
    });
}

// Downloads the packages for this content, but doesn't load anything from them. If `autoRelease` is false, the caller releases the
// returned handle. Returns an empty value if no catalog lists the content.
std::optional<ContentHandle> AddressableManager::CacheBundles(const Addressables& addressables, double timeout,
                                                              bool autoRelease) {
    const auto keys = FindPackageAddresses(addressables);
    if (keys.empty()) return std::nullopt;
    const ContentHandle download = content.Download(keys);
    downloads.insert(download);
    RegisterTimeout(download, timeout);
    if (autoRelease) download.OnCompleted([this](const ContentHandle& completed) { Release(completed); });
    return download;
}

// Returns the content that must stay loaded and on the phone, even if the game runs out of memory or clears its downloads.
std::set<std::string> AddressableManager::GetAllAddressesToStay() const {
    std::set<std::string> addresses = GetAddressesToStay();
    for (const auto& [kind, fallback] : fallbackAddressables) addresses.insert(fallback->GetAddressableAddress());
    for (const IAddressesRegister* each : addressesRegisters) addresses.merge(each->GetDynamicAddressesToStay());
    return addresses;
}

// Packages stay on the device if any of their content is loaded or must be kept.
void AddressableManager::ClearCache(const Addressables& addressables, std::function<void()> callback) {
    const auto keys = FindPackageAddresses(addressables);
    ReleaseAssets(addressables);
    DeletePackages(keys, std::move(callback));
}

// Deletes all downloaded packages, except those with content that the player needs now. Releases the other content first, because
// packages that are in use can't be deleted.
void AddressableManager::ClearCache(std::function<void()> callback) {
    const auto toStay = GetAllAddressesToStay();
    std::set<std::string> unneeded;
    for (const auto& [address, entry] : content.GetCatalog().entries) {
        if (!toStay.contains(address)) unneeded.insert(address);
    }
    ReleaseAssets(std::vector(unneeded.begin(), unneeded.end()));
    DeletePackages(unneeded, std::move(callback));
}

// Deletes the packages that contain these addresses, unless their content is in use or must stay.
void AddressableManager::DeletePackages(const std::set<std::string>& keys, std::function<void()> callback) {
    content.ClearCache(keys, GetAllAddressesToStay()).OnCompleted([callback = std::move(callback)](const auto&) {
        if (callback) callback();
    });
}

void AddressableManager::DeleteOutdatedVersions() { content.DeleteOutdated(); }

std::optional<ContentHandle> AddressableManager::GetPreDownloadContentHandle() {
    return CacheBundles(GetAddressablesToPreload());
}

std::optional<ContentHandle> AddressableManager::GetDownloadDependenciesHandle() {
    return CacheBundles(GetAddressablesToDownload(), DefaultTimeout, false);
}

// Starts to find out how many bytes have to be downloaded for this content. The caller releases the handle.
ContentHandle AddressableManager::GetDownloadSizeHandle(const std::string& key, double timeout) {
    const ContentHandle sizeRequest = content.GetDownloadSize({key});
    downloads.insert(sizeRequest);
    RegisterTimeout(sizeRequest, timeout);
    return sizeRequest;
}

// --- Pictures of popups

// Returns the atlases with the pictures for a group of popups, such as "PU_Survey". They are only loaded while a popup of the group
// is open.
std::vector<std::string> AddressableManager::FindPopupAtlases(PoolableEventGroupTags group) {
    std::vector<std::string> atlases = LateSprites::GetTags();
    const std::string prefix = "PU_" + Engine::ToName(group);
    std::erase_if(atlases, [&](const std::string& atlas) { return !atlas.starts_with(prefix); });
    return atlases;
}

// Loads the pictures of a popup (PU) before it opens. Popups of the same group share their pictures, which are in one or more
// atlases. Calls `callback` when all atlases have loaded or failed. The popup then opens, even if some pictures are missing.
void AddressableManager::LoadPUAtlas(PoolableEventGroupTags group, std::string_view /*popupType*/,
                                     std::function<void()> callback) {
    const auto atlases = FindPopupAtlases(group);
    if (atlases.empty()) {
        if (callback) callback();
        return;
    }
    ++popupAtlasUsage[group];   // ReleasePUAtlas() releases the pictures when no popup uses them any more
    const auto remaining = std::make_shared<std::size_t>(atlases.size());
    const auto onAtlasDone = [remaining, callback = std::move(callback)] {
        --*remaining;
        if (*remaining == 0 && callback) callback();
    };
    for (const std::string& atlas : atlases) {
        const auto showPictures = [=, this](const std::shared_ptr<const SpriteAtlas>& loadedAtlas) {
            const bool isPopupStillOpen = popupAtlasUsage[group] > 0;
            if (isPopupStillOpen) LateSprites::Bind(atlas, loadedAtlas->pack.get());   // makes the pictures visible
            onAtlasDone();
        };
        const std::string address = Engine::ToLower(atlas);   // addresses are in lower case
        LoadAddressableAsset<SpriteAtlas>(address, showPictures, onAtlasDone);
    }
}

// Called when a popup (PU) closes. Releases its pictures, unless another popup of the same group still needs them.
void AddressableManager::ReleasePUAtlas(PoolableEventGroupTags group, std::string_view /*popupType*/) {
    int& openPopups = popupAtlasUsage[group];
    if (openPopups == 0) return;   // the group has no pictures to release
    --openPopups;
    if (openPopups > 0) return;
    for (const std::string& atlas : FindPopupAtlases(group)) {
        LateSprites::Bind(atlas, nullptr);                    // makes the pictures invisible
        const std::string address = Engine::ToLower(atlas);   // addresses are in lower case
        ReleaseAssets({address});
    }
}

// Loads the pictures of tutorials (FTUE: first-time user experience), and then calls `callback`, even if that has failed.
// CompleteFTUEs() releases the pictures.
void AddressableManager::PrepareFTUEs(std::function<void()> callback) {
    ++ftuesUsage;
    const auto onLoaded = [callback](const auto&) {
        if (callback) callback();
    };
    const bool arePicturesInGame = !HasKey(FTUEsAtlasLabel);   // no catalog lists them, so there is nothing to load
    if (arePicturesInGame) return onLoaded(nullptr);
    LoadAddressableAsset<SpriteAtlas>(FTUEsAtlasLabel, onLoaded, /*errorCallback=*/callback);
}

void AddressableManager::CompleteFTUEs() {
    if (ftuesUsage > 0 && --ftuesUsage == 0) ReleaseAtlasAssets({FTUEsAtlasLabel});
}

}  // namespace Corvex
