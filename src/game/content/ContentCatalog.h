#pragma once

#include <cstdint>
#include <map>
#include <set>
#include <string>
#include <vector>

namespace Corvex {

// Lists all content by its address, and the packages in which it comes.
struct ContentCatalog {
    struct Entry {
        std::string type;                    // "WorldData"; "Package" for what stands for all packages of a city
        std::string asset;                   // what it is called there
        std::vector<std::string> packages;   // none: it is among the game's own files
    };
    struct Package {
        std::string hash;                    // SHA-256
        std::int64_t size = 0;               // bytes
        std::int64_t unpackedSize = 0;
        bool isInGame = false;               // a store's download has its files, too
    };
    std::map<std::string, Entry> entries;
    std::map<std::string, Package> packages;
    std::int64_t made = 0;                   // seconds since 1970; 0: nobody has noted it

    // What lies among the game's own files: cities, tile sets and what belongs to them. Of a store's download, also which
    // packages that replaces.
    static ContentCatalog ListOwnFiles();
    static constexpr char fileName[] = "catalog_v1.json";

    // Throws for what is no catalog, or names packages that can't be.
    static ContentCatalog Read(const std::string& text);
    std::string Write() const;

    std::set<std::string> GetPackages(const std::set<std::string>& addresses) const;
    // A city's map, levels and sign belong together.
    std::set<std::string> GetPackagesOfContent(const std::string& address) const;
};

}  // namespace Corvex
