#include "game/content/ContentStore.h"

#include <algorithm>

#include "engine/core/Log.h"
#include "engine/platform/Files.h"
#include "engine/platform/Resources.h"
#include "game/content/Package.h"

namespace Corvex {

namespace fs = std::filesystem;
using Engine::Files;

namespace {

using Versions = std::map<std::string, std::vector<std::string>>;

constexpr int maxDamages = 2;   // a package that was damaged so often isn't downloaded again until the next start of the game

// Lists the packages on the device, and the versions of each one. The newest version is last.
Versions ListVersions(const fs::path& folder) {
    std::vector<std::pair<fs::file_time_type, fs::path>> versionFolders;
    std::error_code error;
    for (const auto& package : fs::directory_iterator(folder, error)) {
        for (const auto& version : fs::directory_iterator(package.path(), error)) {
            versionFolders.emplace_back(version.last_write_time(error), version.path());
        }
    }
    std::ranges::sort(versionFolders);
    Versions versions;
    for (const auto& [time, path] : versionFolders) {
        versions[path.parent_path().filename().string()].push_back(path.filename().string());
    }
    return versions;
}

// What the phone has from earlier downloads.
struct ContentOnDisk {
    std::optional<ContentCatalog> catalog;
    std::string catalogHash;
    Versions versions;
};

// Reads what is in the store's folder. If the catalog is damaged, throws an exception, but `found` still gets the packages.
void ReadDisk(const fs::path& root, ContentOnDisk& found) {
    std::error_code error;
    fs::remove_all(root / "aside", error);   // temporary folders, which are left behind if the game was killed
    found.versions = ListVersions(root / "packages");
    auto text = Files::Read(root / ContentCatalog::fileName);
    if (!text) text = Engine::Resources::ReadText(ContentCatalog::fileName);   // comes with the game, until one is downloaded
    if (!text) return;
    found.catalog = ContentCatalog::Read(*text);
    found.catalogHash = Corvex::Package::GetHashOf(*text);
}

}  // namespace

fs::path ContentStore::GetRoot() { return Files::GetDataFolder() / "content"; }

// Called when the game starts. Finds out which cities and pictures have been downloaded, and passes the last catalog, which lists
// everything that can be downloaded, to `opened`. Works in the background, because the disk may be slow.
void ContentStore::Open(const std::function<void(std::optional<ContentCatalog>)>& opened) {
    const auto found = std::make_shared<ContentOnDisk>();
    const auto onRead = [=, this](std::exception_ptr error) {
        if (error) Engine::Log::Warning("{}", Engine::DescribeError(error));
        versions = std::move(found->versions);
        catalogHash = found->catalogHash;
        opened(std::move(found->catalog));   // empty if there was an error
    };
    background.Run([found, root = root] { ReadDisk(root, *found); }, onRead);
}

// Saves a downloaded catalog for the next start of the game.
void ContentStore::KeepCatalog(const std::string& text) {
    catalogHash = Corvex::Package::GetHashOf(text);
    const auto write = [text, root = root] {
        fs::create_directories(root);
        Files::Commit(root / ContentCatalog::fileName, text);
    };
    background.Run(write, [](std::exception_ptr error) {
        if (error) Engine::Log::Warning("can't save the catalog of content: {}", Engine::DescribeError(error));
    });
}

void ContentStore::ForgetCatalog() {
    catalogHash.clear();
    background.Run([root = root] { fs::remove(root / ContentCatalog::fileName); });
}

// Returns true if the device has exactly this version of the package.
bool ContentStore::Has(const std::string& name, const Package& package) const {
    const auto hashes = versions.find(name);
    return hashes != versions.end() && std::ranges::find(hashes->second, package.hash) != hashes->second.end();
}

// Returns the folder of this version. If it isn't on the device, returns the folder of the newest other version.
std::optional<fs::path> ContentStore::Find(const std::string& name, const Package& package) const {
    const fs::path folder = root / "packages" / name;
    if (Has(name, package)) return folder / package.hash;
    const auto olderVersions = versions.find(name);
    if (olderVersions != versions.end() && !olderVersions->second.empty()) return folder / olderVersions->second.back();
    return std::nullopt;
}

// Starts to download a package, for example with a city. If it is already being downloaded, returns that download.
//
// A package may arrive damaged. It is then downloaded a second time. If it is damaged again, all attempts fail until the next start
// of the game, because the server's copy is probably damaged.
std::shared_ptr<PackageTransfer> ContentStore::Fetch(const std::string& name, const Package& package,
                                                     const std::string& baseUrl) {
    const std::string id = name + '-' + package.hash;
    if (auto running = transfers[id].lock(); running && !running->IsDone()) return running;

    const PackageTransfer::Places places = {.url = baseUrl + "packages/" + id,
                                            .part = root / "parts" / id,              // the bytes that have arrived
                                            .temporaryFolder = root / "aside" / id,   // for unpacking
                                            .folder = root / "packages" / name / package.hash};
    const auto onInstalled = [this, name, hash = package.hash] { versions[name].push_back(hash); };
    const auto recordDamage = [this, id] { return RecordDamage(id); };
    const PackageTransfer::Callbacks callbacks = {.installed = onInstalled, .recordDamage = recordDamage};
    auto transfer = std::make_shared<PackageTransfer>(name, package, places, background, callbacks);
    transfers[id] = transfer;
    if (damageCounts[id] >= maxDamages) {
        transfer->Fail("it was damaged twice");
    } else {
        transfer->Start();
    }
    return transfer;
}

// Called if a version of a package is damaged. Returns true if it should be downloaded again.
bool ContentStore::RecordDamage(const std::string& id) { return ++damageCounts[id] < maxDamages; }

// Continues all downloads, and forgets those that have ended or that nobody waits for any more.
void ContentStore::Step() {
    const auto allTransfers = transfers;   // a copy, because the loop changes the original
    for (const auto& [id, weakTransfer] : allTransfers) {
        const auto transfer = weakTransfer.lock();
        if (transfer) transfer->Step();
        if (!transfer || transfer->IsDone()) transfers.erase(id);
    }
}

// Deletes one version of a package in the background.
void ContentStore::Delete(const std::string& name, const std::string& hash) {
    const fs::path folder = root / "packages" / name / hash;
    const fs::path temporaryFolder = root / "aside" / ("old-" + name + '-' + hash);
    // Moves the folder away first, so that a partly deleted package never looks complete. If the game is killed meanwhile, Open()
    // deletes the rest at the next start.
    background.Run([=] {
        fs::create_directories(temporaryFolder.parent_path());
        fs::rename(folder, temporaryFolder);
        fs::remove_all(temporaryFolder);
    });
}

// Deletes packages from the phone. The phone may have several versions of a package, and each of them has a folder that is named
// after its hash. Keeps versions from which the game still reads files.
void ContentStore::Delete(const std::set<std::string>& names, const IsInUse& isInUse) {
    for (const std::string& name : names) {
        const auto hashes = versions[name];   // a copy, because the loop changes the original
        for (const std::string& hash : hashes) {
            if (isInUse(root / "packages" / name / hash)) continue;
            Delete(name, hash);
            std::erase(versions[name], hash);
        }
    }
}

// Deletes one version of a package, whose folder is "packages/NAME/HASH", so that it can be downloaded again. Returns false and
// keeps it if that wouldn't help.
bool ContentStore::DeleteDamaged(const fs::path& version) {
    const std::string name = version.parent_path().filename().string(), hash = version.filename().string();
    if (!RecordDamage(name + '-' + hash)) return false;
    std::erase(versions[name], hash);
    Delete(name, hash);
    return true;
}

// Frees space on the phone. The catalog lists the latest version of each package, for example of a city. Deletes all other
// versions, and packages that the catalog doesn't list any more.
void ContentStore::DeleteOutdated(const ContentCatalog& catalog, const IsInUse& isInUse) {
    DeleteOutdatedParts(catalog);
    for (auto& [name, hashes] : versions) {
        const auto listed = catalog.packages.find(name);
        const bool isPackageListed = listed != catalog.packages.end();
        const bool isLatestMissing = isPackageListed && !Has(name, listed->second);
        if (isLatestMissing) continue;   // until it has been downloaded, the game uses an older version
        for (const std::string& hash : std::vector(hashes)) {   // a copy, because the loop changes the original
            const bool isLatest = isPackageListed && listed->second.hash == hash;
            if (isLatest || isInUse(root / "packages" / name / hash)) continue;
            Delete(name, hash);
            std::erase(hashes, hash);
        }
    }
}

// Deletes unfinished downloads, except those of the versions that the catalog lists. These can still be continued.
void ContentStore::DeleteOutdatedParts(const ContentCatalog& catalog) {
    std::set<std::string> currentParts;
    for (const auto& [name, package] : catalog.packages) currentParts.insert(name + '-' + package.hash);
    background.Run([currentParts, root = root] {
        std::error_code error;
        for (const auto& part : fs::directory_iterator(root / "parts", error)) {
            if (!currentParts.contains(part.path().filename().string())) fs::remove(part.path(), error);
        }
    });
}

}  // namespace Corvex
