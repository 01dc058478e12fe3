#pragma once

#include <map>
#include <optional>
#include <set>
#include <typeindex>

#include "engine/core/Event.h"
#include "engine/scene/Component.h"
#include "game/content/BaseAddressable.h"
#include "game/content/ContentSystem.h"
#include "game/content/FallbackAddressable.h"
#include "game/foundation/hub/IStartable.h"

namespace Engine {
struct Sprite;
}

namespace Corvex {

namespace Zuzivaz {
enum class PoolableEventGroupTags;
}

// Type of the callback for loaded content. It receives a shared asset, or an instance if the content is a template.
template <class T>
struct ContentLoadedOf {
    using Type = std::function<void(const std::shared_ptr<const T>& content)>;
};
template <>
struct ContentLoadedOf<Engine::SceneObject> {
    using Type = std::function<void(Engine::SceneObject& instance)>;
};
template <class T>
using ContentLoaded = typename ContentLoadedOf<T>::Type;
using ContentMissing = std::function<void()>;
using ContentHandleAvailable = std::function<void(const ContentHandle& handle)>;

// Implement this to keep content in memory that isn't in use all the time. Register the component with
// AddAddressesRegister() while it is active.
class IAddressesRegister {
public:
    virtual ~IAddressesRegister() = default;
    virtual std::set<std::string> GetDynamicAddressesToStay() const = 0;
};

// Loads content by its address, and downloads it first if necessary. If the content is already loaded, callers get the same asset,
// or the same instance. Callbacks are called in a later frame, and not before the player's state is loaded.
//
//     DataFramework::Get<AddressableManager>()->LoadAddressableAsset<Engine::Sprite>(address, show);
class AddressableManager : public Engine::Component, public IStartable {
public:
    static constexpr double DefaultTimeout = 30;   // seconds
    static constexpr const char* FTUEsAtlasLabel = "ftues__3";

    bool IsInitialized() const { return isInitialized; }
    bool IsCheckingForUpdates() const { return isCheckingForUpdates; }
    bool HasKey(const std::string& key) const { return content.HasKey(key); }   // whether a catalog lists it
    bool HasAtlasLabelForKey(std::string key) const;                            // unused
    Engine::Event<> catalogUpdated;

    // Retries forever if `retryCount` is -1. A `timeout` below 1 means that there is none. `handleAvailableCallback` is called
    // for each attempt, so that a progress bar can show the download.
    template <class T>
    void LoadAddressableAsset(const std::string& address, ContentLoaded<T> callback, ContentMissing errorCallback = {},
                              int retryCount = 0, double timeout = DefaultTimeout,
                              ContentHandleAvailable handleAvailableCallback = {});

    // Returns the content if it is already loaded, and null otherwise. Use this to show the content in the first frame of a screen.
    // Also call LoadAddressableAsset(), so that the content stays loaded.
    template <class T>
    std::shared_ptr<const T> FindLoaded(const std::string& address) const;

    // Loads assets in advance, so that LoadAddressableAsset() returns them without delay.
    void PreWarmAssets(const Addressables& addressables, std::function<void(bool)> callback = {});
    void PreWarmAssets(std::vector<std::string> addresses, std::function<void(bool)> callback = {},
                       double timeout = DefaultTimeout);
    bool IsPreWarmed(const std::string& address) const;   // only used by tests

    // Returns the version that comes with the game, or a newer one if it has been downloaded.
    template <class Kind>
    std::shared_ptr<const typename Kind::Asset> GetBuiltInOrNewerAsset() const;

    // ReleaseAssets() and ReleaseAtlasAssets() skip assets that are still loading.
    void ReleaseAssets(const std::vector<std::string>& addresses);
    void ReleaseAssets(const Addressables& addressables);
    void ReleaseAtlasAssets(const std::vector<std::string>& prefixes);
    void ReleaseInstance(Engine::SceneObject& instance);
    void Release(const ContentHandle& handle);
    void AddAddressesRegister(const IAddressesRegister& addresses) { addressesRegisters.insert(&addresses); }
    void RemoveAddressesRegister(const IAddressesRegister& addresses) { addressesRegisters.erase(&addresses); }

    // Packages on the device. IsOnDevice() accepts any version, because older versions can be shown without a download.
    bool IsOnDevice(const std::string& address) const { return content.IsOnDevice(address); }
    bool HasNewerOnDevice(const BaseAddressable& addressable) const;   // whether the device has a newer version than the loaded one
    // The callback gets an empty value if the answer is unknown, for example because no catalog lists the content.
    void AreAllBundlesCached(const Addressables& addressables, std::function<void(std::optional<bool>)> callback,
                             double timeout = DefaultTimeout);
    std::optional<ContentHandle> CacheBundles(const Addressables& addressables, double timeout = DefaultTimeout,
                                              bool autoRelease = true);
    void ClearCache(const Addressables& addressables, std::function<void()> callback = {});
    void ClearCache(std::function<void()> callback = {});   // deletes everything that isn't in use
    void DeleteOutdatedVersions();                                // deletes outdated versions of all packages
    std::optional<ContentHandle> GetPreDownloadContentHandle();   // unused
    std::optional<ContentHandle> GetDownloadDependenciesHandle();
    ContentHandle GetDownloadSizeHandle(const std::string& key, double timeout = DefaultTimeout);
    ContentHandle GetDownloadSizeHandle(const BaseAddressable& addressable) {
        return GetDownloadSizeHandle(addressable.GetAddress());
    }

    // Call these functions when a popup opens and closes, to load and release its pictures. For example, the folder
    // assets/art/PU_Survey contains the pictures for popups of the group `Survey`.
    void LoadPUAtlas(Zuzivaz::PoolableEventGroupTags group, std::string_view popupType, std::function<void()> callback);
    void ReleasePUAtlas(Zuzivaz::PoolableEventGroupTags group, std::string_view popupType);
    // These functions do the same for tutorials. They are unused.
    void PrepareFTUEs(std::function<void()> callback);
    void CompleteFTUEs();

    Engine::Routine Start() override;
    Engine::Routine LateStart() override { co_return; }

protected:
    virtual bool InitializationRequirementsFulfilled() const = 0;
    virtual bool PreDownloadRequirementsFulfilled() const = 0;
    virtual bool IsLowMemoryReleasableKey(const std::string& key) const = 0;
    virtual std::set<std::string> GetAddressesToStay() const = 0;
    virtual Addressables GetAddressablesToDownload() const = 0;
    virtual Addressables GetAddressablesToPreload() const = 0;
    virtual Engine::Routine Initialize();

    void OnCreate() override;
    void OnUpdate() override;
    void OnFocus(bool hasFocus) override;
    void OnLowMemory() override;

    void CheckForCatalogUpdates(std::function<void(ContentStatus)> callback = {});
    void PurgeCatalog() { content.PurgeCatalog(); }
    const ContentSystem& GetContent() const { return content; }

    // Replaces `from` with `to` in the built-in address of the catalog.
    struct InternalIdTransform {
        bool isEnabled = false;
        std::string from, to;
    };
    InternalIdTransform catalogAddressChange;

private:
    using OnLoaded = std::function<void(const ContentHandle& handle)>;
    struct Request {
        std::string address;
        bool instantiates;
        int retryCount;
        double timeout;
    };

    void LoadBuiltInVersions();
    std::string ChangeCatalogAddress(std::string address) const;
    Engine::Routine Load(Request request, OnLoaded onLoaded, ContentMissing errorCallback,
                         ContentHandleAvailable handleAvailableCallback);
    Engine::Routine PreWarm(std::vector<std::string> addresses, std::function<void(bool)> callback, double timeout,
                            bool onlyListed);
    ContentHandle GetHandle(const std::string& address, bool instantiates, double timeout, bool isPrewarming);
    std::optional<ContentHandle> ReuseHandle(const std::string& address, bool instantiates, bool isPrewarming);
    void ForgetFailed(const std::string& address, const ContentHandle& failed);
    void ReleasePrewarmed(const std::string& address);
    void RegisterTimeout(const ContentHandle& handle, double timeout);
    void FetchFallbackUpdates();
    Engine::Routine Renew(FallbackAddressable& fallback);
    std::set<std::string> GetAllAddressesToStay() const;
    static std::vector<std::string> FindPopupAtlases(Zuzivaz::PoolableEventGroupTags group);
    void DeletePackages(const std::set<std::string>& keys, std::function<void()> callback);
    std::set<std::string> FindPackageAddresses(const Addressables& addressables) const;

    ContentSystem content;
    bool isInitialized = false, isCheckingForUpdates = false;
    std::set<ContentHandle> downloads;   // handles of downloads, and of requests for the size of a download
    std::map<std::string, ContentHandle> usedAssets;
    std::map<std::string, ContentHandle> prewarmedAssets;
    // When each operation times out, in Clock::GetUnscaledTime(). A date wouldn't work, because the clock may be corrected
    // meanwhile, or the phone may sleep.
    std::map<ContentHandle, double> handleTimeouts;
    std::set<const IAddressesRegister*> addressesRegisters;
    std::map<Zuzivaz::PoolableEventGroupTags, int> popupAtlasUsage;   // number of open popups that use each group
    int ftuesUsage = 0;
    std::map<std::type_index, std::unique_ptr<FallbackAddressable>> fallbackAddressables;
};

template <class Kind>
std::shared_ptr<const typename Kind::Asset> AddressableManager::GetBuiltInOrNewerAsset() const {
    return static_cast<const Kind&>(*fallbackAddressables.at(typeid(Kind))).GetAsset();
}

// Returns the content at once if it is already in memory. It may have been loaded in advance (prewarmed).
template <class T>
std::shared_ptr<const T> AddressableManager::FindLoaded(const std::string& address) const {
    for (const auto* handlesByAddress : {&usedAssets, &prewarmedAssets}) {
        const auto found = handlesByAddress->find(address);
        if (found == handlesByAddress->end() || !found->second.HasSucceeded()) continue;
        return found->second.template GetResult<std::shared_ptr<const T>>();
    }
    return nullptr;
}

// Loads content, and passes it to `callback`. If T is a SceneObject, the content is a template, and `callback` gets an object that
// was made from it.
template <class T>
void AddressableManager::LoadAddressableAsset(const std::string& address, ContentLoaded<T> callback,
                                              ContentMissing errorCallback, int retryCount, double timeout,
                                              ContentHandleAvailable handleAvailableCallback) {
    constexpr bool isTemplate = std::same_as<T, Engine::SceneObject>;
    const auto onLoaded = [callback = std::move(callback)](const ContentHandle& handle) {
        if (!callback) return;
        if constexpr (isTemplate) {
            callback(*handle.GetResult<Engine::Handle<Engine::SceneObject>>());
        } else {
            callback(handle.GetResult<std::shared_ptr<const T>>());
        }
    };
    StartRoutine(Load({address, isTemplate, retryCount, timeout}, onLoaded, std::move(errorCallback),
                      std::move(handleAvailableCallback)));
}

}  // namespace Corvex
