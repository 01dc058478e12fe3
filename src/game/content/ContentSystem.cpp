#include "game/content/ContentSystem.h"

#include <algorithm>

#include "engine/core/Barrier.h"
#include "engine/core/Strings.h"
#include "engine/platform/Platform.h"
#include "engine/platform/ResourcePack.h"
#include "engine/platform/WebRequest.h"
#include "engine/scene/Templates.h"
#include "game/content/ContentTypes.h"
#include "game/content/Package.h"
#include "game/foundation/credentials/CredentialsObject.h"

namespace Corvex {

using Engine::Handle;
using Engine::NextFrame;
using Engine::ResourcePack;
using Engine::Routine;
using Engine::SceneObject;
using Engine::WebRequest;

namespace {

constexpr int catalogTimeout = 30, renewalTimeout = 5;   // seconds; `renewalTimeout` is used if the phone already has a catalog
constexpr std::size_t maxCatalogBytes = 8 << 20;

// Sends a request for a small text, such as the catalog. An answer that is too large counts as a failure.
std::shared_ptr<WebRequest> RequestText(const std::string& url, int timeout) {
    auto request = WebRequest::Make("GET", url);
    request->timeout = timeout;
    request->maxBytes = maxCatalogBytes;
    request->Send();
    return request;
}

// Creates an asset from a file of its package. Files of a package can only be read while a ResourcePack::Scope exists. `pack` is
// null if the asset is part of the installed game.
std::any ReadAsset(const ContentType& type, const std::string& asset, ResourcePack* pack) {
    const ResourcePack::Scope scope(pack);
    return type.load(asset);
}

}  // namespace

// --- Operations

// Starts a load, a download or a check. Step() continues its routine in each frame. The returned handle tells when it has ended.
ContentHandle ContentSystem::RunOperation(OperationRef operation, Routine routine) {
    running.push_back({operation, std::move(routine)});
    return ContentHandle(std::move(operation));
}

// Calls all functions that wait for the end of this operation.
void ContentSystem::Complete(const OperationRef& operation) {
    for (const auto& call : std::exchange(operation->completed, {})) {
        Engine::Guard([&] { call(ContentHandle(operation)); }, "in a callback of content");
    }
}

// Called in every frame. Continues all operations, such as loads and downloads. Those that aren't finished stay in `running`.
void ContentSystem::Step() {
    background.Step();   // calls the callbacks of work that another thread has finished
    store.Step();        // continues downloads
    auto operations = std::exchange(running, {});   // callbacks may add new operations to `running` meanwhile
    for (Running& each : operations) {
        if (each.operation->isReleased) continue;   // nobody needs the result any more
        const bool isUnfinished = each.routine.Step();
        if (isUnfinished) {
            running.push_back(std::move(each));
        } else {
            End(each);
        }
    }
}

// Records whether an operation has succeeded, and calls the functions that wait for its end.
void ContentSystem::End(Running& ended) {
    try {
        ended.routine.ThrowError();   // does nothing if there was no error
        ended.operation->status = ContentStatus::Succeeded;
    } catch (const std::exception& error) {
        ended.operation->error = error.what();
        ended.operation->status = ContentStatus::Failed;
        Engine::Log::Warning("{}", error.what());
    }
    Complete(ended.operation);
}

// Call this when loaded content isn't needed any more, to free its memory. If the content is still loading, cancels that.
void ContentSystem::Release(const ContentHandle& handle) {
    if (!handle.IsValid()) return;
    handle.operation->isReleased = true;   // Step() doesn't continue this operation any more
    // If the content was a template from which an object was made, the result is that object.
    const auto* instance = std::any_cast<Handle<SceneObject>>(&handle.operation->result);
    if (instance && *instance) (*instance)->Destroy();
    handle.operation->result.reset();
    handle.operation->pack.reset();
    Complete(handle.operation);   // runs all callbacks that are still waiting for the content
}

// Returns the object that Instantiate() has created, or null if it was destroyed meanwhile, for example with its scene.
const SceneObject* ContentSystem::GetInstance(const ContentHandle& handle) {
    const auto* instance = handle.operation ? std::any_cast<Handle<SceneObject>>(&handle.operation->result) : nullptr;
    return instance ? instance->Get() : nullptr;
}

// Returns true if the content was an object in the scene, and that object was destroyed.
bool ContentSystem::HasLostInstance(const ContentHandle& handle) {
    const bool wasInstantiated = handle.HasSucceeded() && std::any_cast<Handle<SceneObject>>(&handle.operation->result);
    return wasInstantiated && !GetInstance(handle);
}

// Runs `work` on another thread, and waits until it has ended. If it has thrown, throws the same exception.
Routine ContentSystem::RunInBackground(std::function<void()> work) {
    struct End {
        bool isReached = false;
        std::exception_ptr error;
    };
    const auto end = std::make_shared<End>();
    // The second function runs on this thread again.
    background.Run(std::move(work), [end](std::exception_ptr error) { *end = {true, error}; });
    while (!end->isReached) co_await NextFrame{};
    if (end->error) std::rethrow_exception(end->error);
}

// --- Catalog

ContentHandle ContentSystem::Initialize() {
    const auto operation = std::make_shared<Operation>();
    return RunOperation(operation, OpenStore(operation));
}

ContentHandle ContentSystem::UpdateCatalog() {
    const auto operation = std::make_shared<Operation>();
    return RunOperation(operation, FetchCatalog(operation));
}

// Called at the start of the game. Finds out which cities and pictures there are: the installed game contains some, and a catalog
// from the server lists those that can be downloaded. Uses the catalog that was downloaded last, and then asks the server for a
// newer one.
Routine ContentSystem::OpenStore(OperationRef operation) {
    const auto isOpen = std::make_shared<bool>(false);
    store.Open([this, isOpen](std::optional<ContentCatalog> lastDownloaded) {
        if (lastDownloaded) catalog = std::move(*lastDownloaded);
        *isOpen = true;
    });
    const auto installedContent = std::make_shared<ContentCatalog>();
    co_await RunInBackground([installedContent] { *installedContent = ContentCatalog::ListOwnFiles(); });
    while (!*isOpen) co_await NextFrame{};
    gameContent = *installedContent;
    UseCatalog(std::move(catalog));   // adds `gameContent` to the downloaded catalog, and stores the result in `catalog` again
    try {
        co_await FetchCatalog(operation);
    } catch (const std::exception& error) {   // go on with the last catalog
        Engine::Log::Info("{}", error.what());
    }
}

// The game can download new cities and pictures. A catalog on the server lists all of them. Downloads this catalog, but only if it
// has changed since the last time. To find that out, first requests a small file with the catalog's hash. `operation->result` tells
// the caller whether there was a new catalog.
Routine ContentSystem::FetchCatalog(OperationRef operation) {
    operation->result = false;
    const std::string url = GetServerUrl();
    baseUrl = url;   // cities and pictures are downloaded from here, even if there is no new catalog
    if (!Engine::Platform::IsNetworkReachable()) co_return;

    const bool hasOldCatalog = !store.GetCatalogHash().empty();
    const int timeout = hasOldCatalog ? renewalTimeout : catalogTimeout;   // shorter if the game can go on with the old catalog
    const auto hashRequest = RequestText(url + "catalog_v1.hash", timeout);
    while (!hashRequest->IsDone()) co_await NextFrame{};
    if (hashRequest->GetResult() != Engine::WebResult::Success) {
        if (onAddressFailed) onAddressFailed();   // lets the game go back to its usual server
        throw std::runtime_error("no catalog of content can be had");
    }
    const std::string newHash(Engine::Trim(hashRequest->GetResponse()));
    if (newHash == store.GetCatalogHash()) co_return;

    co_await ReceiveCatalog(RequestText(url + "catalog_v1.json", timeout), newHash);
    operation->result = true;
}

// Returns the address from which the game downloads cities and pictures. `transformAddress` can replace the usual one.
std::string ContentSystem::GetServerUrl() const {
    const std::string defaultUrl = fmt::format("https://{}/content/", CredentialsObject::GetData().cloudfrontApiUrl);
    return transformAddress ? transformAddress(defaultUrl) : defaultUrl;
}

// Waits for the new catalog, which lists everything that the game can download, and replaces the old one. Throws if the download
// fails, or if the hash shows that the catalog is damaged.
Routine ContentSystem::ReceiveCatalog(std::shared_ptr<WebRequest> request, std::string expectedHash) {
    while (!request->IsDone()) co_await NextFrame{};
    if (request->GetResult() != Engine::WebResult::Success) throw std::runtime_error("can't download the catalog of content");
    const auto newCatalog = std::make_shared<ContentCatalog>();
    co_await RunInBackground([newCatalog, expectedHash, body = request->GetResponse()] {
        if (Package::GetHashOf(body) != expectedHash) throw std::runtime_error("the catalog of content is damaged");
        *newCatalog = ContentCatalog::Read(body);
    });
    store.KeepCatalog(request->GetResponse());
    UseCatalog(std::move(*newCatalog));
}

// Starts to use a new catalog of everything that can be downloaded, such as cities. Adds what is part of the installed game, so
// that `catalog` lists all content. After an update, the game may contain cities that the player had downloaded before. Deletes
// these downloads.
void ContentSystem::UseCatalog(ContentCatalog downloaded) {
    catalog = std::move(downloaded);
    catalog.entries.insert(gameContent.entries.begin(), gameContent.entries.end());   // keeps entries that are already there
    Addresses unneededDownloads;
    for (const auto& [name, package] : gameContent.packages) {
        if (GameHasLatest(name)) unneededDownloads.insert(name);
    }
    const auto mustKeep = [this](const auto& folder) { return IsInUse(folder); };
    store.Delete(unneededDownloads, mustKeep);
}

// --- Content on the device

// Returns true if the installed package is at least as new as the version in the catalog. The installed one is newer if the catalog
// was published before this version of the game.
bool ContentSystem::GameHasLatest(const std::string& package) const {
    const auto built = gameContent.packages.find(package), wanted = catalog.packages.find(package);
    if (built == gameContent.packages.end()) return false;
    return catalog.made < gameContent.made || wanted == catalog.packages.end() || wanted->second.hash == built->second.hash;
}

// Returns true if the phone has the latest version of the package, either in the installed game or as a download.
bool ContentSystem::HasLatest(const std::string& package) const {
    return GameHasLatest(package) || store.Has(package, catalog.packages.at(package));
}

// Some content is part of the installed game, and the player may also have downloaded a newer version of it. Returns true if the
// game should use the installed version.
bool ContentSystem::IsServedByGame(const std::string& address) const {
    // If the game was started from its source folder, always use packages, so that developers notice problems with them.
    const bool isSourceFolder = gameContent.packages.empty();
    if (isSourceFolder || !gameContent.entries.contains(address)) return false;

    const auto gameHasLatest = [this](const std::string& package) { return GameHasLatest(package); };
    if (std::ranges::all_of(catalog.GetPackages({address}), gameHasLatest)) return true;

    // There is a newer version. A city can consist of several packages, whose versions must match. So the game uses the installed
    // version until all of them have been downloaded.
    const auto isOnDevice = [this](const std::string& package) {
        return GameHasLatest(package) || store.Find(package, catalog.packages.at(package));
    };
    const bool areDownloadsComplete = std::ranges::all_of(catalog.GetPackagesOfContent(address), isOnDevice);
    return !areDownloadsComplete;
}

// Returns the folder of the downloaded package that contains this asset. The result is empty if the asset comes from the installed
// game, or isn't on the phone.
std::optional<std::filesystem::path> ContentSystem::FindFolder(const std::string& address) const {
    const auto packages = catalog.GetPackages({address});
    if (packages.empty() || IsServedByGame(address)) return std::nullopt;
    const std::string& package = *packages.begin();   // assets have only one package
    return store.Find(package, catalog.packages.at(package));
}

// Returns true if this content can be loaded without a download. An outdated version is enough.
bool ContentSystem::IsOnDevice(const std::string& address) const {
    const auto isDownloaded = [this](const std::string& name) { return store.Find(name, catalog.packages.at(name)).has_value(); };
    return HasKey(address) && (IsServedByGame(address) || std::ranges::all_of(catalog.GetPackages({address}), isDownloaded));
}

// Returns true if a newer version has been downloaded since this content was loaded.
bool ContentSystem::HasNewerOnDevice(const std::string& address, const ContentHandle& loaded) const {
    const auto folder = FindFolder(address);
    return folder && loaded.HasSucceeded() && loaded.operation->folder != *folder;
}

// Returns true if a newer version of this content can be downloaded than the one that came with the game.
bool ContentSystem::MayRenew(const std::string& address) const {
    const auto packages = catalog.GetPackages({address});
    if (gameContent.packages.empty()) return !packages.empty() && catalog.made > gameContent.made;
    return !std::ranges::all_of(packages, [this](const std::string& name) { return GameHasLatest(name); });
}

// Lets `look` read an asset without loading it. As long as `look` runs, the files of the asset's package can be read like those of
// the game.
void ContentSystem::LookInto(const std::string& address, const Look& look) const {
    const auto folder = FindFolder(address);
    const auto pack = folder ? std::make_shared<ResourcePack>(*folder) : nullptr;
    const ResourcePack::Scope scope(pack.get());
    look((folder ? catalog : gameContent).entries.at(address).asset);
}

// --- Assets

ContentHandle ContentSystem::Load(const std::string& address) {
    const auto operation = std::make_shared<Operation>();
    return RunOperation(operation, LoadAsset(operation, address, /*instantiates=*/false));
}

ContentHandle ContentSystem::Instantiate(const std::string& address) {
    const auto operation = std::make_shared<Operation>();
    return RunOperation(operation, LoadAsset(operation, address, /*instantiates=*/true));
}

// Loads a piece of content, such as a picture or the template of a city's map. Some content is part of the installed game, and the
// server has the rest in packages, and also newer versions. If the game has a copy, uses it until a newer version is completely
// downloaded, and also if the download can't be read. `instantiates` means that an object is made from a template.
Routine ContentSystem::LoadAsset(OperationRef operation, std::string address, bool instantiates) {
    const auto found = catalog.entries.find(address), inGame = gameContent.entries.find(address);
    if (found == catalog.entries.end()) throw std::runtime_error("Addressable key " + address + " not present");
    const ContentCatalog::Entry latest = found->second;   // a copy, because the catalog may be replaced during the waits below
    const auto gameCopy = inGame != gameContent.entries.end() ? std::optional(inGame->second) : std::nullopt;
    if (IsServedByGame(address)) {
        DownloadInBackground(catalog.GetPackagesOfContent(address));   // the next load then gets the newer version
        co_await MakeAsset(operation, *gameCopy, instantiates);
        co_return;
    }
    try {
        co_await LoadEntry(operation, latest, instantiates, /*canWaitForDownload=*/!gameCopy);
        co_return;
    } catch (const std::exception& error) {
        const bool hasTriedGameCopy = latest.packages.empty();   // content without a package is part of the game
        if (!gameCopy || hasTriedGameCopy) throw;
        Engine::Log::Warning("{} is loaded from the installed game: {}", address, error.what());
    }
    operation->pack = nullptr;   // closes the package that didn't work
    co_await MakeAsset(operation, *gameCopy, instantiates);
}

// Loads an asset, such as a picture, from its package. If the phone only has an older version of the package, uses that, so that
// the player doesn't have to wait. But the older version may not contain the asset yet. In this case, downloads the latest version,
// or fails if `canWaitForDownload` is false. Does the same if the latest version is on the phone, but its files can't be read.
Routine ContentSystem::LoadEntry(OperationRef operation, ContentCatalog::Entry entry, bool instantiates, bool canWaitForDownload) {
    if (entry.packages.empty()) {   // the asset is part of the installed game
        co_await MakeAsset(operation, entry, instantiates);
        co_return;
    }
    const std::string package = entry.packages.front();   // assets have only one package
    co_await OpenPackage(operation, package);
    try {
        co_await MakeAsset(operation, entry, instantiates);
        co_return;
    } catch (const std::exception&) {
        if (!canWaitForDownload) throw;
        const bool isLatest = store.Has(package, catalog.packages.at(package));
        if (isLatest) {
            if (!Engine::Platform::IsNetworkReachable()) throw;   // the rest of the package may still be useful
            if (!store.DeleteDamaged(operation->folder)) throw;   // another download wouldn't help
            packs.erase(operation->folder);   // so that OpenPackage() reads the new files, even if other content uses the old ones
        }
    }
    co_await DownloadPackages(operation, {package});
    co_await OpenPackage(operation, package);
    co_await MakeAsset(operation, entry, instantiates);
}

// Creates an asset, such as a picture, from a file. The file is in the package that `operation` has opened, or belongs to the game
// if there is none. `instantiates` means that the asset is a template, and that an object is made from it and added to the scene.
Routine ContentSystem::MakeAsset(OperationRef operation, ContentCatalog::Entry entry, bool instantiates) {
    const ContentType& type = ContentType::Get(entry.type);
    if (type.isHeavy) {   // large data, such as levels and texts. Reading it on another thread keeps the game from stuttering
        const auto result = std::make_shared<std::any>();
        co_await RunInBackground([result, pack = operation->pack, &type, asset = entry.asset] {
            *result = ReadAsset(type, asset, pack.get());
        });
        operation->result = std::move(*result);
        co_return;
    }
    operation->result = ReadAsset(type, entry.asset, operation->pack.get());
    if (instantiates) co_await PlaceInScene(operation, entry.asset);
}

// Makes an object from the template that `operation` has loaded, for example a city's map, and adds it to the scene. The object
// replaces the template as the operation's result.
Routine ContentSystem::PlaceInScene(OperationRef operation, std::string templateName) {
    const auto* original = std::any_cast<std::shared_ptr<const SceneObject>>(&operation->result);
    if (!original) throw std::runtime_error(templateName + " isn't a template");
    auto* const pack = operation->pack.get();
    std::shared_ptr<SceneObject> object;
    {
        // Lets the copy find the files of the package. The scope ends before the next frame, because other code runs until then.
        const ResourcePack::Scope scope(pack);
        object = Engine::Templates::Copy(**original);
    }
    co_await NextFrame{};   // a city's map is large, and copying and showing it in the same frame would take too long
    const ResourcePack::Scope scope(pack);
    operation->result = Handle(Engine::Templates::Place(object));
}

// Opens a package, for example with a city, so that its files can be read. Uses the newest version that is on the phone. If there
// is none, waits for a download.
Routine ContentSystem::OpenPackage(OperationRef operation, std::string name) {
    const ContentCatalog::Package package = catalog.packages.at(name);
    if (!store.Find(name, package)) co_await DownloadPackages(operation, {name});
    const auto folder = store.Find(name, package);
    if (!folder) throw std::runtime_error("the package " + name + " isn't on the device");
    DownloadInBackground({name});   // does nothing if this is the latest version
    operation->folder = *folder;
    operation->pack = OpenPack(*folder);
}

// Updates these packages for the next load. Does nothing on mobile data.
void ContentSystem::DownloadInBackground(Addresses packages) {
    std::erase_if(packages, [this](const std::string& name) { return HasLatest(name); });
    if (packages.empty() || !Engine::Platform::IsOnWifi()) return;
    const auto operation = std::make_shared<Operation>();
    RunOperation(operation, DownloadPackages(operation, std::move(packages)));
}

// Opens the folder of a package, so that its files can be read. All content from the same folder shares one pack.
std::shared_ptr<ResourcePack> ContentSystem::OpenPack(const std::filesystem::path& folder) {
    Opened& opened = packs[folder];
    if (auto known = opened.pack.lock()) return known;
    auto pack = std::make_shared<ResourcePack>(folder);
    // Pictures may still read the pack's files after the pack was closed. `files` tells whether the folder can be deleted.
    opened = {.pack = pack, .files = pack->GetFilesInUse()};
    return pack;
}

// --- Packages

// Downloads the packages that aren't on the phone yet, and keeps `operation` informed of the progress. Throws if any of them fails.
Routine ContentSystem::DownloadPackages(OperationRef operation, std::set<std::string> packages) {
    std::vector<std::shared_ptr<PackageTransfer>> transfers;
    for (const std::string& name : packages) {
        if (!HasLatest(name)) transfers.push_back(store.Fetch(name, catalog.packages.at(name), baseUrl));
    }
    for (const auto& transfer : transfers) operation->download.totalBytes += transfer->GetSize();
    while (!std::ranges::all_of(transfers, &PackageTransfer::IsDone)) {
        operation->download.downloadedBytes = 0;
        for (const auto& transfer : transfers) operation->download.downloadedBytes += transfer->GetArrived();
        operation->progress = static_cast<float>(operation->download.downloadedBytes) /
                              static_cast<float>(operation->download.totalBytes);
        co_await NextFrame{};
    }
    operation->download.downloadedBytes = operation->download.totalBytes;
    for (const auto& transfer : transfers) {
        if (!transfer->IsInstalled()) throw std::runtime_error(transfer->GetError());
    }
}

// Returns how much has to be downloaded until the phone has the latest version of this content.
std::int64_t ContentSystem::GetMissingBytes(const Addresses& keys) const {
    std::int64_t size = 0;
    for (const std::string& name : catalog.GetPackages(keys)) {
        if (!HasLatest(name)) size += catalog.packages.at(name).size;
    }
    return size;
}

// Finds out how many bytes the player must download for some content, for example for a city. The returned handle gets the result
// in a later frame, like the result of a load. It gets an error if the catalog lists none of the content.
ContentHandle ContentSystem::GetDownloadSize(const Addresses& keys) {
    const auto operation = std::make_shared<Operation>();
    const bool areAllUnknown = std::ranges::none_of(keys, [this](const std::string& key) { return HasKey(key); });
    if (areAllUnknown) {
        const auto fail = [] { throw std::runtime_error("no catalog lists the requested content"); };
        return RunOperation(operation, RunInBackground(fail));   // passes the exception on, so the operation fails
    }
    operation->result = GetMissingBytes(keys);
    return RunOperation(operation, Routine());   // an empty routine, which ends in the next frame
}

ContentHandle ContentSystem::Download(const Addresses& keys) {
    const auto operation = std::make_shared<Operation>();
    return RunOperation(operation, DownloadPackages(operation, catalog.GetPackages(keys)));
}

// Returns true if loaded content still reads files from this folder, which must not be deleted then.
bool ContentSystem::IsInUse(const std::filesystem::path& folder) const {
    const auto opened = packs.find(folder);
    return opened != packs.end() && !opened->second.files.expired();
}

// Deletes the downloaded packages of `keys`. Keeps those that also contain content in `toStay`, or that are in use.
ContentHandle ContentSystem::ClearCache(const Addresses& keys, const Addresses& toStay) {
    auto names = catalog.GetPackages(keys);
    for (const std::string& name : catalog.GetPackages(toStay)) names.erase(name);
    store.Delete(names, [this](const auto& folder) { return IsInUse(folder); });
    const auto operation = std::make_shared<Operation>();
    return RunOperation(operation, RunInBackground([] {}));   // ends after the packages were deleted, because jobs run in order
}

void ContentSystem::DeleteOutdated() {
    if (catalog.packages.empty()) return;   // without a catalog, all packages would look outdated
    store.DeleteOutdated(catalog, [this](const auto& folder) { return IsInUse(folder); });
}

}  // namespace Corvex
