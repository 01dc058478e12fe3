#pragma once

#include <map>
#include <string>

namespace Corvex {

// Lists all content by its address.
struct ContentCatalog {
    struct Entry {
        std::string type;    // "WorldData"
        std::string asset;   // what it is called there, without its folder and ending
    };
    std::map<std::string, Entry, std::less<>> entries;

    // What lies among the game's own files: cities, tile sets and what belongs to them.
    static ContentCatalog ListOwnFiles();
};

}  // namespace Corvex
