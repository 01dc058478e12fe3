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
    };
    std::map<std::string, Entry> entries;
    std::map<std::string, Package> packages;

    // What lies among the game's own files: cities, tile sets and what belongs to them.
    static ContentCatalog ListOwnFiles();

    // Throws for what is no catalog, or names packages that can't be.
    static ContentCatalog Read(const std::string& text);
    std::string Write() const;

    std::set<std::string> GetPackages(const std::set<std::string>& addresses) const;
};

}  // namespace Corvex
