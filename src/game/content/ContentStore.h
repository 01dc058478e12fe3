#pragma once

#include <filesystem>
#include <functional>
#include <map>
#include <optional>
#include <set>
#include <vector>

#include "game/content/PackageTransfer.h"

namespace Corvex {

// The packages on the device, in the player's data folder. Each version of a package has a folder that is named after its hash. A
// folder only exists if it is complete.
//
//     content/catalog_v1.json       the last catalog
//     content/packages/lisbon/1f3a…
//     content/parts/                unfinished downloads
class ContentStore {
public:
    using Package = ContentCatalog::Package;

    explicit ContentStore(BackgroundWork& background) : background(background) {}

    // Passes the last downloaded catalog to `opened`. If there is none, passes the catalog that came with the game.
    void Open(const std::function<void(std::optional<ContentCatalog>)>& opened);
    void KeepCatalog(const std::string& text);
    void ForgetCatalog();
    const std::string& GetCatalogHash() const { return catalogHash; }   // empty if there is no catalog

    bool Has(const std::string& name, const Package& package) const;
    // Returns the folder of this version of the package. If that version isn't on the device,
    // returns the folder of the newest older version.
    std::optional<std::filesystem::path> Find(const std::string& name, const Package& package) const;
    std::shared_ptr<PackageTransfer> Fetch(const std::string& name, const Package& package, const std::string& baseUrl);

    using IsInUse = std::function<bool(const std::filesystem::path& folder)>;
    void Delete(const std::set<std::string>& names, const IsInUse& isInUse);
    // Returns false if this version was damaged before. It then stays, because another download probably wouldn't help.
    bool DeleteDamaged(const std::filesystem::path& version);
    // Keeps an older version until the current one is on the device.
    void DeleteOutdated(const ContentCatalog& catalog, const IsInUse& isInUse);

    void Step();   // call this in every frame

private:
    bool RecordDamage(const std::string& id);
    void Delete(const std::string& name, const std::string& hash);
    void DeleteOutdatedParts(const ContentCatalog& catalog);

    BackgroundWork& background;
    const std::filesystem::path root = GetRoot();
    static std::filesystem::path GetRoot();

    std::string catalogHash;
    std::map<std::string, std::vector<std::string>> versions;   // hashes by package; the newest is last
    std::map<std::string, std::weak_ptr<PackageTransfer>> transfers;   // by version, such as "lisbon-1f3a…"
    std::map<std::string, int> damageCounts;   // how often each version was damaged since the start of the game
};

}  // namespace Corvex
