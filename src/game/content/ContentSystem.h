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

// Loads content by its address. Downloads the content's package if necessary, and converts the asset to the type that the catalog
// names. Content without a package is part of the game. All operations end in a later frame.
//
// Uses any version that is on the device, even if it is outdated. Newer versions are downloaded in the background, but not over
// mobile data. They are used from the next load on.
class ContentSystem {
public:
    using Addresses = std::set<std::string>;

    ContentHandle Initialize();
    const ContentCatalog& GetCatalog() const { return catalog; }
    bool HasKey(const std::string& key) const { return catalog.entries.contains(key); }
    ContentHandle UpdateCatalog();                            // the result is a bool: true if there was a new catalog
    std::function<std::string(const std::string& address)> transformAddress;   // changes the address of the catalog
    std::function<void()> onAddressFailed;                    // called if the catalog's address doesn't answer
    void PurgeCatalog() { store.ForgetCatalog(); }

    ContentHandle Load(const std::string& address);           // the result is a std::shared_ptr<const T>
    ContentHandle Instantiate(const std::string& address);    // the result is a Handle<SceneObject>
    void Release(const ContentHandle& handle);                // also destroys the object that Instantiate() created
    static const Engine::SceneObject* GetInstance(const ContentHandle& handle);   // null if it was destroyed
    static bool HasLostInstance(const ContentHandle& handle);

    bool IsOnDevice(const std::string& address) const;        // accepts any version
    // Whether the device has a newer version than the loaded one.
    bool HasNewerOnDevice(const std::string& address, const ContentHandle& loaded) const;
    bool MayRenew(const std::string& address) const;          // whether the catalog has a newer version than the game itself
    using Look = std::function<void(const std::string& asset)>;
    void LookInto(const std::string& address, const Look& look) const;   // `look` gets the asset's name, and can read its package

    std::int64_t GetMissingBytes(const Addresses& keys) const;
    ContentHandle GetDownloadSize(const Addresses& keys);     // the result is a std::int64_t, in bytes
    ContentHandle Download(const Addresses& keys);
    ContentHandle ClearCache(const Addresses& keys, const Addresses& toStay);   // keeps packages that are in use
    void DeleteOutdated();

    void Step();   // call this in every frame

private:
    using Operation = ContentHandle::Operation;
    using OperationRef = std::shared_ptr<Operation>;
    struct Running {
        OperationRef operation;
        Engine::Routine routine;
    };

    ContentHandle RunOperation(OperationRef operation, Engine::Routine routine);
    static void Complete(const OperationRef& operation);
    static void End(Running& ended);

    Engine::Routine OpenStore(OperationRef operation);
    Engine::Routine FetchCatalog(OperationRef operation);
    std::string GetServerUrl() const;
    Engine::Routine ReceiveCatalog(std::shared_ptr<Engine::WebRequest> request, std::string expectedHash);
    Engine::Routine LoadAsset(OperationRef operation, std::string address, bool instantiates);
    Engine::Routine LoadEntry(OperationRef operation, ContentCatalog::Entry entry, bool instantiates, bool canWaitForDownload);
    Engine::Routine MakeAsset(OperationRef operation, ContentCatalog::Entry entry, bool instantiates);
    Engine::Routine PlaceInScene(OperationRef operation, std::string templateName);
    Engine::Routine OpenPackage(OperationRef operation, std::string name);
    Engine::Routine DownloadPackages(OperationRef operation, std::set<std::string> packages);
    void DownloadInBackground(Addresses packages);
    Engine::Routine RunInBackground(std::function<void()> work);
    std::shared_ptr<Engine::ResourcePack> OpenPack(const std::filesystem::path& folder);
    bool IsInUse(const std::filesystem::path& folder) const;
    void UseCatalog(ContentCatalog downloaded);
    bool GameHasLatest(const std::string& package) const;  // whether the installed game has the latest version
    bool HasLatest(const std::string& package) const;      // whether the latest version is on the device
    bool IsServedByGame(const std::string& address) const;
    std::optional<std::filesystem::path> FindFolder(const std::string& address) const;

    BackgroundWork background;
    ContentStore store{background};
    ContentCatalog catalog;       // the latest catalog, and the content in `gameContent`
    ContentCatalog gameContent;   // the content of the installed game
    std::string baseUrl;   // where packages are downloaded from

    struct Opened {
        std::weak_ptr<Engine::ResourcePack> pack;
        std::weak_ptr<const void> files;
    };
    std::map<std::filesystem::path, Opened> packs;   // by folder
    std::vector<Running> running;
};

}  // namespace Corvex
