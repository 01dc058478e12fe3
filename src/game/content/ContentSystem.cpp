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

constexpr int catalogTimeout = 30, renewalTimeout = 5;   // seconds; `renewalTimeout` is used if the device already has a catalog
constexpr std::size_t maxCatalogBytes = 8 << 20;
constexpr int maxVersions = 4;   // OpenPackage() gives up after this many damaged versions

std::shared_ptr<WebRequest> Ask(const std::string& url, int timeout) {
    auto request = WebRequest::Make("GET", url);
    request->timeout = timeout;
    request->accepts = [](const std::string& body) { return body.size() <= maxCatalogBytes; };
    request->Send();
    return request;
}

}  // namespace

// --- Operations

ContentHandle ContentSystem::Begin(OperationRef operation, Routine routine) {
    running.push_back({operation, std::move(routine)});
    return ContentHandle(std::move(operation));
}

void ContentSystem::Complete(const OperationRef& operation) {
    for (const auto& call : std::exchange(operation->completed, {})) {
        Engine::Guard([&] { call(ContentHandle(operation)); }, "in a callback of content");
    }
}

void ContentSystem::Step() {
    background.Step();
    store.Step();
    for (Running& each : std::exchange(running, {})) {
        if (each.operation->isReleased) continue;   // destroys the routine
        if (each.routine.Step()) {
            running.push_back(std::move(each));
            continue;
        }
        try {
            each.routine.ThrowError();
            each.operation->status = ContentStatus::Succeeded;
        } catch (const std::exception& error) {
            each.operation->error = error.what();
            each.operation->status = ContentStatus::Failed;
            Engine::Log::Warning("{}", error.what());
        }
        Complete(each.operation);
    }
}

void ContentSystem::Release(const ContentHandle& handle) {
    if (!handle.IsValid()) return;
    handle.operation->isReleased = true;
    const auto* instance = std::any_cast<Handle<SceneObject>>(&handle.operation->result);
    if (instance && *instance) (*instance)->Destroy();
    handle.operation->result.reset();
    handle.operation->pack.reset();
    Complete(handle.operation);
}

const SceneObject* ContentSystem::GetInstance(const ContentHandle& handle) {
    const auto* instance = handle.operation ? std::any_cast<Handle<SceneObject>>(&handle.operation->result) : nullptr;
    return instance ? instance->Get() : nullptr;
}

bool ContentSystem::HasLostInstance(const ContentHandle& handle) {
    return handle.HasSucceeded() && std::any_cast<Handle<SceneObject>>(&handle.operation->result) && !GetInstance(handle);
}

Routine ContentSystem::RunInBackground(std::function<void()> work) {
    struct End {
        bool isReached = false;
        std::exception_ptr error;
    };
    const auto end = std::make_shared<End>();
    background.Run(std::move(work), [end](std::exception_ptr error) { *end = {true, error}; });
    while (!end->isReached) co_await NextFrame{};
    if (end->error) std::rethrow_exception(end->error);
}

// --- Catalog

ContentHandle ContentSystem::Initialize() {
    const auto operation = std::make_shared<Operation>();
    return Begin(operation, OpenStore(operation));
}

ContentHandle ContentSystem::UpdateCatalog() {
    const auto operation = std::make_shared<Operation>();
    return Begin(operation, FetchCatalog(operation));
}

Routine ContentSystem::OpenStore(OperationRef operation) {
    const auto isOpen = std::make_shared<bool>(false);
    store.Open([this, isOpen](std::optional<ContentCatalog> last) {
        if (last) catalog = std::move(*last);
        *isOpen = true;
    });
    const auto found = std::make_shared<ContentCatalog>();
    co_await RunInBackground([found] { *found = ContentCatalog::ListOwnFiles(); });
    while (!*isOpen) co_await NextFrame{};
    own = *found;
    Use(std::move(catalog));
    try {
        co_await FetchCatalog(operation);
    } catch (const std::exception& error) {   // use the last catalog
        Engine::Log::Info("{}", error.what());
    }
}

Routine ContentSystem::FetchCatalog(OperationRef operation) {
    operation->result = false;
    const std::string usual = fmt::format("https://{}/content/", CredentialsObject::GetData().cloudfrontApiUrl);
    const std::string url = transformAddress ? transformAddress(usual) : usual;
    baseUrl = url;   // packages are downloaded from here, even if there is no new catalog
    if (!Engine::Platform::IsNetworkReachable()) co_return;
    const int timeout = store.GetCatalogHash().empty() ? catalogTimeout : renewalTimeout;

    const auto hash = Ask(url + "catalog_v1.hash", timeout);
    while (!hash->IsDone()) co_await NextFrame{};
    if (hash->GetResult() != Engine::WebResult::Success) {
        if (catalogMissed) catalogMissed();
        throw std::runtime_error("no catalog of content can be had");
    }
    const std::string wanted(Engine::Trim(hash->GetResponse()));
    if (wanted == store.GetCatalogHash()) co_return;

    const auto text = Ask(url + "catalog_v1.json", timeout);
    while (!text->IsDone()) co_await NextFrame{};
    if (text->GetResult() != Engine::WebResult::Success) throw std::runtime_error("can't download the catalog of content");
    const auto read = std::make_shared<ContentCatalog>();
    co_await RunInBackground([read, wanted, body = text->GetResponse()] {
        if (Package::GetHashOf(body) != wanted) throw std::runtime_error("the catalog of content is damaged");
        *read = ContentCatalog::Read(body);
    });
    store.KeepCatalog(text->GetResponse());
    Use(std::move(*read));
    operation->result = true;
}

void ContentSystem::Use(ContentCatalog downloaded) {
    catalog = std::move(downloaded);
    catalog.entries.insert(own.entries.begin(), own.entries.end());
    Addresses replaced;   // downloaded packages that are now part of the installed game
    for (const auto& [name, package] : own.packages) {
        if (CameWithGame(name)) replaced.insert(name);
    }
    store.Delete(replaced, [this](const auto& folder) { return IsInUse(folder); });
}

// --- Content on the device

// Returns true if the installed package is at least as new as the version in the catalog. The installed one is newer if the catalog
// was published before this version of the game.
bool ContentSystem::CameWithGame(const std::string& package) const {
    const auto built = own.packages.find(package), wanted = catalog.packages.find(package);
    if (built == own.packages.end()) return false;
    return catalog.made < own.made || wanted == catalog.packages.end() || wanted->second.hash == built->second.hash;
}

bool ContentSystem::Has(const std::string& package) const {
    return CameWithGame(package) || store.Has(package, catalog.packages.at(package));
}

// Returns true if the asset comes from the installed game, and not from a downloaded package. Downloaded packages are
// only used if all packages that belong together are on the device. Always returns false if the game was started from
// its source folder, so that developers notice problems with packages.
bool ContentSystem::IsServedByGame(const std::string& address) const {
    if (own.packages.empty() || !own.entries.contains(address)) return false;
    const auto cameWithGame = [this](const std::string& name) { return CameWithGame(name); };
    const auto isThere = [this](const std::string& name) {
        return CameWithGame(name) || store.Find(name, catalog.packages.at(name));
    };
    return std::ranges::all_of(catalog.GetPackages({address}), cameWithGame) ||
           !std::ranges::all_of(catalog.GetPackagesOfContent(address), isThere);
}

std::optional<std::filesystem::path> ContentSystem::FindFolder(const std::string& address) const {
    const auto packages = catalog.GetPackages({address});
    if (packages.empty() || IsServedByGame(address)) return std::nullopt;
    return store.Find(*packages.begin(), catalog.packages.at(*packages.begin()));
}

bool ContentSystem::IsOnDevice(const std::string& address) const {
    const auto isThere = [this](const std::string& name) { return store.Find(name, catalog.packages.at(name)).has_value(); };
    return HasKey(address) && (IsServedByGame(address) || std::ranges::all_of(catalog.GetPackages({address}), isThere));
}

bool ContentSystem::HasNewer(const std::string& address, const ContentHandle& loaded) const {
    const auto folder = FindFolder(address);
    return folder && loaded.HasSucceeded() && loaded.operation->folder != *folder;
}

// Returns true if a newer version of this content can be downloaded than the one that came with the game. If the game runs from its
// source folder, the catalog must be newer than all changes there. Otherwise downloads would hide the developer's latest changes.
bool ContentSystem::MayRenew(const std::string& address) const {
    const auto packages = catalog.GetPackages({address});
    if (own.packages.empty()) return !packages.empty() && catalog.made > own.made;
    return !std::ranges::all_of(packages, [this](const std::string& name) { return CameWithGame(name); });
}

void ContentSystem::LookInto(const std::string& address, const Look& look) const {
    const auto folder = FindFolder(address);
    const auto pack = folder ? std::make_shared<ResourcePack>(*folder) : nullptr;
    const ResourcePack::Scope scope(pack.get());
    look((folder ? catalog : own).entries.at(address).asset);
}

// --- Assets

ContentHandle ContentSystem::Load(const std::string& address) {
    const auto operation = std::make_shared<Operation>();
    return Begin(operation, LoadAsset(operation, address, false));
}

ContentHandle ContentSystem::Instantiate(const std::string& address) {
    const auto operation = std::make_shared<Operation>();
    return Begin(operation, LoadAsset(operation, address, true));
}

// If the package can't be downloaded or loaded, uses the version of the asset that is part of the installed game.
Routine ContentSystem::LoadAsset(OperationRef operation, std::string address, bool instantiates) {
    const auto found = catalog.entries.find(address), built = own.entries.find(address);
    if (found == catalog.entries.end()) throw std::runtime_error("Addressable key " + address + " not present");
    const bool isServedByGame = IsServedByGame(address);
    if (isServedByGame) DownloadInBackground(catalog.GetPackagesOfContent(address));
    const ContentCatalog::Entry entry = isServedByGame ? own.entries.at(address) : found->second;
    const auto installed = built != own.entries.end() ? std::optional(built->second) : std::nullopt;
    try {
        co_await LoadEntry(operation, entry, instantiates, !installed);
        co_return;
    } catch (const std::exception& error) {
        if (!installed || entry.packages.empty()) throw;
        Engine::Log::Warning("{} is loaded from the installed game: {}", address, error.what());
    }
    operation->pack = nullptr;
    co_await LoadEntry(operation, *installed, instantiates, true);
}

Routine ContentSystem::LoadEntry(OperationRef operation, ContentCatalog::Entry entry, bool instantiates, bool canWait) {
    if (!entry.packages.empty()) {
        const std::string package = entry.packages.front();
        co_await OpenPackage(operation, package, canWait);
        if (canWait && !store.Has(package, catalog.packages.at(package))) {
            try {
                co_await MakeAsset(operation, entry, instantiates);
                co_return;
            } catch (const std::exception&) {   // the older version doesn't contain this asset yet
            }
            co_await DownloadPackages(operation, {package});
            co_await OpenPackage(operation, package, canWait);
        }
    }
    co_await MakeAsset(operation, entry, instantiates);
}

Routine ContentSystem::MakeAsset(OperationRef operation, ContentCatalog::Entry entry, bool instantiates) {
    const ContentType& type = ContentType::Get(entry.type);
    auto* const pack = operation->pack.get();
    if (type.isHeavy) {
        const auto result = std::make_shared<std::any>();
        co_await RunInBackground([result, pack = operation->pack, &type, asset = entry.asset] {
            const ResourcePack::Scope scope(pack.get());
            *result = type.load(asset);
        });
        operation->result = std::move(*result);
        co_return;
    }
    std::shared_ptr<SceneObject> copy;
    {
        const ResourcePack::Scope scope(pack);
        operation->result = type.load(entry.asset);
        if (!instantiates) co_return;
        const auto* original = std::any_cast<std::shared_ptr<const SceneObject>>(&operation->result);
        if (!original) throw std::runtime_error(entry.asset + " isn't a template");
        copy = Engine::Templates::Copy(**original);
    }
    // A city's map is large. Copying it and showing it in different frames avoids a long frame.
    co_await NextFrame{};
    const ResourcePack::Scope scope(pack);
    operation->result = Handle(Engine::Templates::Place(copy));
}

// Opens the package, and downloads it first if it isn't on the device. Checks the files before they are used for the first
// time, because the disk may have damaged some of them. A damaged version is deleted and downloaded again. Meanwhile, an older
// version is used. If there is no older version, waits for the download, or throws if `canWait` is false.
Routine ContentSystem::OpenPackage(OperationRef operation, std::string name, bool canWait) {
    const ContentCatalog::Package package = catalog.packages.at(name);
    for (int attempt = 0; attempt < maxVersions; ++attempt) {
        if (!store.Find(name, package)) co_await DownloadPackages(operation, {name});
        const auto folder = store.Find(name, package);
        if (!folder) break;
        if (!checked.contains(*folder)) {
            const auto isComplete = std::make_shared<bool>(false);
            co_await RunInBackground([isComplete, folder] { *isComplete = Package::IsWhole(*folder); });
            if (*isComplete) checked.insert(*folder);
        }
        if (checked.contains(*folder)) {
            DownloadInBackground({name});   // if this is an older version, updates it for the next load
            operation->folder = *folder;
            operation->pack = OpenPack(*folder);
            co_return;
        }
        Engine::Log::Warning("the package {} is damaged on the device, and is downloaded again", name);
        store.DeleteDamaged(*folder);
        DownloadInBackground({name});
        if (!canWait && !store.Find(name, package)) break;
    }
    throw std::runtime_error("the package " + name + " isn't on the device");
}

void ContentSystem::DownloadInBackground(Addresses packages) {
    std::erase_if(packages, [this](const std::string& name) { return Has(name); });
    if (packages.empty() || !Engine::Platform::IsOnWifi()) return;
    const auto operation = std::make_shared<Operation>();
    Begin(operation, DownloadPackages(operation, std::move(packages)));
}

std::shared_ptr<ResourcePack> ContentSystem::OpenPack(const std::filesystem::path& folder) {
    Opened& opened = packs[folder];
    if (auto known = opened.pack.lock()) return known;
    auto pack = std::make_shared<ResourcePack>(folder);
    opened = {pack, pack->GetFilesInUse()};
    return pack;
}

// --- Packages

Routine ContentSystem::DownloadPackages(OperationRef operation, std::set<std::string> packages) {
    std::vector<std::shared_ptr<PackageTransfer>> transfers;
    for (const std::string& name : packages) {
        if (!Has(name)) transfers.push_back(store.Fetch(name, catalog.packages.at(name), baseUrl));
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

std::int64_t ContentSystem::GetMissingBytes(const Addresses& keys) const {
    std::int64_t size = 0;
    for (const std::string& name : catalog.GetPackages(keys)) {
        if (!Has(name)) size += catalog.packages.at(name).size;
    }
    return size;
}

// Fails if no catalog lists any of the keys.
ContentHandle ContentSystem::GetDownloadSize(const Addresses& keys) {
    const auto operation = std::make_shared<Operation>();
    if (std::ranges::none_of(keys, [this](const std::string& key) { return HasKey(key); })) {
        return Begin(operation, RunInBackground([] { throw std::runtime_error("no catalog lists the requested content"); }));
    }
    operation->result = GetMissingBytes(keys);
    return Begin(operation, Routine());
}

ContentHandle ContentSystem::Download(const Addresses& keys) {
    const auto operation = std::make_shared<Operation>();
    return Begin(operation, DownloadPackages(operation, catalog.GetPackages(keys)));
}

void ContentSystem::AllowRetry(const Addresses& keys) {
    for (const std::string& name : catalog.GetPackages(keys)) store.AllowRetry(name, catalog.packages.at(name), baseUrl);
}

bool ContentSystem::IsInUse(const std::filesystem::path& folder) const {
    const auto opened = packs.find(folder);
    return opened != packs.end() && !opened->second.files.expired();
}

ContentHandle ContentSystem::ClearCache(const Addresses& keys, const Addresses& toStay) {
    auto names = catalog.GetPackages(keys);
    for (const std::string& name : catalog.GetPackages(toStay)) names.erase(name);
    store.Delete(names, [this](const auto& folder) { return IsInUse(folder); });
    const auto operation = std::make_shared<Operation>();
    return Begin(operation, RunInBackground([] {}));   // background jobs run in order, so this ends after the packages were deleted
}

void ContentSystem::DeleteOutdated() {
    if (catalog.packages.empty()) return;   // without a catalog, all packages would look outdated
    store.DeleteOutdated(catalog, [this](const auto& folder) { return IsInUse(folder); });
}

}  // namespace Corvex
