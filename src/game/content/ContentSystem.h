#pragma once

#include <filesystem>
#include <set>

#include "engine/scene/Routine.h"
#include "game/content/ContentHandle.h"
#include "game/content/ContentStore.h"

namespace Engine {
class ResourcePack;
class SceneObject;
class WebRequest;
}  // namespace Engine

namespace Corvex {

// Finds content by its address, brings the package that it comes in, and makes of it what its type says. Each operation
// ends in a later frame. What no package has is taken from the game's own files.
//
// What is on the device serves at once, whether it came with the game or in an earlier package. What is newer comes aside,
// over a network that costs nothing, and is there for the next load.
class ContentSystem {
public:
    using Addresses = std::set<std::string>;

    ContentHandle Initialize();
    const ContentCatalog& GetCatalog() const { return catalog; }
    bool HasKey(const std::string& key) const { return catalog.entries.contains(key); }
    ContentHandle UpdateCatalog();                            // a bool: whether there was a new one
    std::function<std::string(const std::string& address)> transformAddress;   // of the catalog
    std::function<void()> catalogMissed;
    void PurgeCatalog() { store.ForgetCatalog(); }

    ContentHandle Load(const std::string& address);           // a std::shared_ptr<const T>
    ContentHandle Instantiate(const std::string& address);    // a Handle<SceneObject>
    void Release(const ContentHandle& handle);                // destroys an instance
    static const Engine::SceneObject* GetInstance(const ContentHandle& handle);   // none once it was destroyed
    static bool HasLostInstance(const ContentHandle& handle);

    bool IsOnDevice(const std::string& address) const;        // in any version
    bool HasNewer(const std::string& address, const ContentHandle& loaded) const;   // than what was loaded
    bool MayRenew(const std::string& address) const;          // the catalog is newer than the game's own version
    using Look = std::function<void(const std::string& asset)>;
    void LookInto(const std::string& address, const Look& look) const;   // at the files that a load would find now

    std::int64_t GetMissingBytes(const Addresses& keys) const;
    ContentHandle GetDownloadSize(const Addresses& keys);     // a std::int64_t, in bytes
    ContentHandle Download(const Addresses& keys);
    void AskAgain(const Addresses& keys);                     // also for packages that came broken today
    ContentHandle ClearCache(const Addresses& keys, const Addresses& toStay);   // but for packages in use
    void DeleteOutdated();

    void Step();   // each frame

private:
    using Operation = ContentHandle::Operation;
    using OperationRef = std::shared_ptr<Operation>;
    struct Running {
        OperationRef operation;
        Engine::Routine routine;
    };

    ContentHandle Begin(OperationRef operation, Engine::Routine routine);
    static void Complete(const OperationRef& operation);

    Engine::Routine OpenStore(OperationRef operation);
    Engine::Routine FetchCatalog(OperationRef operation);
    Engine::Routine LoadAsset(OperationRef operation, std::string address, bool instantiates);
    Engine::Routine LoadEntry(OperationRef operation, ContentCatalog::Entry entry, bool instantiates, bool canWait);
    Engine::Routine MakeAsset(OperationRef operation, ContentCatalog::Entry entry, bool instantiates);
    Engine::Routine OpenPackage(OperationRef operation, std::string name, bool canWait);
    Engine::Routine Bring(OperationRef operation, std::set<std::string> packages);
    void FetchAside(Addresses packages);
    Engine::Routine RunAside(std::function<void()> work);
    std::shared_ptr<Engine::ResourcePack> OpenPack(const std::filesystem::path& folder);
    bool IsInUse(const std::filesystem::path& folder) const;
    void Use(ContentCatalog downloaded);
    bool CameWithGame(const std::string& package) const;   // as the catalog wants it
    bool Has(const std::string& package) const;            // so, too
    bool IsServedByGame(const std::string& address) const;
    std::optional<std::filesystem::path> FindFolder(const std::string& address) const;

    BackgroundWork background;
    ContentStore store{background};
    ContentCatalog catalog, own;
    std::string baseUrl;   // of the packages

    struct Opened {
        std::weak_ptr<Engine::ResourcePack> pack;
        std::weak_ptr<const void> files;
    };
    std::map<std::filesystem::path, Opened> packs;   // by their folders
    std::set<std::filesystem::path> whole;           // those that were looked through since the start
    std::vector<Running> running;
};

}  // namespace Corvex
