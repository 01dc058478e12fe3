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

// Content is given as what all its users share, and a template as an instance of it.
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

// Components whose content has to survive a release register themselves while they are active.
class IAddressesRegister {
public:
    virtual ~IAddressesRegister() = default;
    virtual std::set<std::string> GetDynamicAddressesToStay() const = 0;
};

// The one way to content that may have to be downloaded. Whoever asks for an address that is already loaded is given the
// same asset, or the same instance. Callbacks come in a later frame, once the player's state is loaded.
//
//     DataFramework::Get<AddressableManager>()->LoadAddressableAsset<Engine::Sprite>(address, show);
class AddressableManager : public Engine::Component, public IStartable {
public:
    static constexpr double DefaultTimeout = 30;   // seconds
    static constexpr const char* FTUEsAtlasLabel = "ftues__3";

    bool IsInitialized() const { return isInitialized; }
    bool IsCheckingForUpdates() const { return isCheckingForUpdates; }
    bool HasKey(const std::string& key) const { return content.HasKey(key); }   // whether a catalog lists it
    bool HasAtlasLabelForKey(std::string key) const;
    Engine::Event<> catalogUpdated;

    // A retryCount of -1 tries for ever. A timeout below 1 means none. Each attempt shows its handle, by which a bar can
    // follow the download.
    template <class T>
    void LoadAddressableAsset(const std::string& address, ContentLoaded<T> callback, ContentMissing errorCallback = {},
                              int retryCount = 0, double timeout = DefaultTimeout,
                              ContentHandleAvailable handleAvailableCallback = {});

    // What is loaded already, for a screen that shows it from its first picture on. It is still to be asked for, so that
    // it stays.
    template <class T>
    std::shared_ptr<const T> FindLoaded(const std::string& address) const;

    // Loads ahead what a later load is then given at once.
    void PreWarmAssets(const Addressables& kinds, std::function<void(bool)> callback = {});
    void PreWarmAssets(std::vector<std::string> addresses, std::function<void(bool)> callback = {},
                       double timeout = DefaultTimeout);
    bool IsPreWarmed(const std::string& address) const;

    // What comes with the game, until its downloaded version is there.
    template <class Kind>
    std::shared_ptr<const typename Kind::Asset> GetFallbackAsset() const;

    // What is still loading is left alone.
    void ReleaseAssets(const std::vector<std::string>& addresses);
    void ReleaseAssets(const Addressables& kinds);
    void ReleaseAtlasAssets(const std::vector<std::string>& prefixes);
    void ReleaseInstance(Engine::SceneObject& instance);
    void ReleaseCompleted(const ContentHandle& handle);
    void AddAddressesRegister(const IAddressesRegister& addresses) { addressesRegisters.insert(&addresses); }
    void RemoveAddressesRegister(const IAddressesRegister& addresses) { addressesRegisters.erase(&addresses); }

    // Packages on the device. What is there in any version can be shown without asking for a download.
    bool IsOnDevice(const std::string& address) const { return content.IsOnDevice(address); }
    bool HasNewer(const BaseAddressable& kind) const;      // than what is loaded of it
    void AreAllBundlesCached(const Addressables& kinds, std::function<void(std::optional<bool>)> callback,
                             double timeout = DefaultTimeout);   // nothing if no catalog knows them, or nobody can tell
    std::optional<ContentHandle> CacheBundles(const Addressables& kinds, double timeout = DefaultTimeout,
                                              bool autoRelease = true);
    // Before he is given what he has tapped. What came broken from its server is else left alone for a day.
    void AskAgain(const std::string& address) { content.AskAgain({address}); }
    void ClearCache(const Addressables& kinds, std::function<void()> callback = {});
    void ClearCache(std::function<void()> callback = {});   // all that isn't needed now
    void ClearCitiesCache();                                // versions that no catalog names any more
    std::optional<ContentHandle> GetPreDownloadContentHandle();
    std::optional<ContentHandle> GetDownloadDependenciesHandle();
    ContentHandle GetGetDownloadSizeHandle(const std::string& key, double timeout = DefaultTimeout);
    ContentHandle GetGetDownloadSizeHandle(const BaseAddressable& kind) {
        return GetGetDownloadSizeHandle(kind.GetAddress());
    }

    // Pictures that popups and tutorials are given while they are shown: those of assets/art/PU_Survey belong to the
    // popups of that group.
    void LoadPUAtlas(Zuzivaz::PoolableEventGroupTags group, std::string_view popupType, std::function<void()> callback);
    void ReleasePUAtlas(Zuzivaz::PoolableEventGroupTags group, std::string_view popupType);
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

    // Another place for the catalog than the one that the build knows.
    struct InternalIdTransform {
        bool isEnabled = false;
        std::string from, to;
    };
    InternalIdTransform internalIdTransform;

private:
    using Give = std::function<void(const ContentHandle& handle)>;
    struct Request {
        std::string address;
        bool instantiates;
        int retryCount;
        double timeout;
    };

    Engine::Routine Load(Request request, Give give, ContentMissing errorCallback,
                         ContentHandleAvailable handleAvailableCallback);
    Engine::Routine LoadAll(std::vector<std::string> addresses, std::function<void(bool)> callback, double timeout,
                            bool onlyListed);
    ContentHandle GetHandle(const std::string& address, bool instantiates, double timeout, bool isPrewarming);
    void ReleasePrewarmed(const std::string& address);
    void RegisterTimeout(const ContentHandle& handle, double timeout);
    void FetchFallbackUpdates();
    Engine::Routine Renew(FallbackAddressable& fallback);
    std::set<std::string> GetAllAddressesToStay() const;
    static std::vector<std::string> GetPopupAtlases(Zuzivaz::PoolableEventGroupTags group);
    void Clear(const std::set<std::string>& keys, std::function<void()> callback);
    std::set<std::string> GetKnownBundles(const Addressables& kinds) const;

    ContentSystem content;
    bool isInitialized = false, isCheckingForUpdates = false;
    std::set<ContentHandle> handles;   // of downloads and of questions for their size
    std::map<std::string, ContentHandle> assetsHandles;
    std::map<std::string, ContentHandle> prewarmHandles;
    std::map<ContentHandle, double> handleTimeouts;   // in the game's seconds: a phone may sleep, its clock be put right
    std::set<const IAddressesRegister*> addressesRegisters;
    std::map<Zuzivaz::PoolableEventGroupTags, int> lateAtlasesUsage;   // popups that show them
    int ftuesUsage = 0;
    std::map<std::type_index, std::unique_ptr<FallbackAddressable>> fallbackAddressables;
};

template <class Kind>
std::shared_ptr<const typename Kind::Asset> AddressableManager::GetFallbackAsset() const {
    return static_cast<const Kind&>(*fallbackAddressables.at(typeid(Kind))).GetAsset();
}

template <class T>
std::shared_ptr<const T> AddressableManager::FindLoaded(const std::string& address) const {
    for (const auto* loaded : {&assetsHandles, &prewarmHandles}) {
        const auto found = loaded->find(address);
        if (found == loaded->end() || !found->second.HasSucceeded()) continue;
        return found->second.template GetResult<std::shared_ptr<const T>>();
    }
    return nullptr;
}

template <class T>
void AddressableManager::LoadAddressableAsset(const std::string& address, ContentLoaded<T> callback,
                                              ContentMissing errorCallback, int retryCount, double timeout,
                                              ContentHandleAvailable handleAvailableCallback) {
    constexpr bool isTemplate = std::same_as<T, Engine::SceneObject>;
    const auto give = [callback = std::move(callback)](const ContentHandle& handle) {
        if (!callback) return;
        if constexpr (isTemplate) {
            callback(*handle.GetResult<Engine::Handle<Engine::SceneObject>>());
        } else {
            callback(handle.GetResult<std::shared_ptr<const T>>());
        }
    };
    StartRoutine(Load({address, isTemplate, retryCount, timeout}, give, std::move(errorCallback),
                      std::move(handleAvailableCallback)));
}

}  // namespace Corvex
