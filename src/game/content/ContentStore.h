#pragma once

#include <filesystem>
#include <functional>
#include <map>
#include <optional>
#include <set>
#include <vector>

#include "game/content/PackageTransfer.h"

namespace Corvex {

// The packages on the device, in the player's data folder. Each version has a folder named by its hash, which is there
// whole or not at all:
//
//     content/catalog_v1.json       the last catalog
//     content/packages/lisbon/1f3a…
//     content/parts/                on their way
class ContentStore {
public:
    using Package = ContentCatalog::Package;

    explicit ContentStore(BackgroundWork& background) : background(background) {}

    // With the last catalog, or the one that came with the game.
    void Open(const std::function<void(std::optional<ContentCatalog>)>& opened);
    void KeepCatalog(const std::string& text);
    void ForgetCatalog();
    const std::string& GetCatalogHash() const { return catalogHash; }   // empty without one

    bool Has(const std::string& name, const Package& package) const;
    std::optional<std::filesystem::path> Find(const std::string& name, const Package& package) const;   // or an older one
    // What came broken twice would come so again: for a day it fails at once, unless he asks for it himself.
    std::shared_ptr<PackageTransfer> Fetch(const std::string& name, const Package& package, const std::string& baseUrl);
    void AskAgain(const std::string& name, const Package& package, const std::string& baseUrl);

    using IsInUse = std::function<bool(const std::filesystem::path& folder)>;
    void Delete(const std::set<std::string>& names, const IsInUse& isInUse);
    void DeleteDamaged(const std::filesystem::path& version);
    // An older version stays until its successor is there.
    void DeleteOutdated(const ContentCatalog& catalog, const IsInUse& isInUse);

    void Step();   // each frame

private:
    void Delete(const std::string& name, const std::string& hash);

    BackgroundWork& background;
    const std::filesystem::path root = GetRoot();
    static std::filesystem::path GetRoot();

    std::string catalogHash;
    std::map<std::string, std::vector<std::string>> versions;   // by package; the latest last
    std::map<std::string, std::weak_ptr<PackageTransfer>> transfers;
};

}  // namespace Corvex
