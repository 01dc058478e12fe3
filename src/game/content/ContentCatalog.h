#pragma once

#include <cstdint>
#include <map>
#include <set>
#include <string>
#include <vector>

namespace Corvex {

// Lists all content by its address, and the packages that contain it.
struct ContentCatalog {
    struct Entry {
        std::string type;                    // for example "WorldData", or "Package" for a whole city, tile set or skin
        std::string asset;                   // name of the asset in its package
        std::vector<std::string> packages;   // empty if the asset is part of the game
    };
    struct Package {
        std::string hash;                    // SHA-256
        std::int64_t size = 0;               // compressed, in bytes
        std::int64_t unpackedSize = 0;
        bool isInGame = false;               // whether the game's installer already contains the files
    };
    std::map<std::string, Entry> entries;
    std::map<std::string, Package> packages;
    std::int64_t made = 0;                   // when the catalog was created, in Unix seconds; 0 if unknown

    // Lists the content that is part of the game: cities, tile sets and everything that belongs to them. If the game comes from a
    // store, `packages` lists the packages that its installer already contains.
    static ContentCatalog ListOwnFiles();
    static constexpr char fileName[] = "catalog_v1.json";

    // Throws if the text isn't a valid catalog.
    static ContentCatalog Read(const std::string& text);
    std::string Write() const;

    std::set<std::string> GetPackages(const std::set<std::string>& addresses) const;
    // Returns all packages of the city, tile set or skin that the address belongs to. Their versions must match.
    std::set<std::string> GetPackagesOfContent(const std::string& address) const;
};

}  // namespace Corvex
