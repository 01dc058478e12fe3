#pragma once

#include <map>
#include <string>
#include <vector>

#include <nlohmann/json.hpp>

#include "engine/core/Json.h"
#include "engine/core/JsonType.h"

namespace Engine {

// Reads handwritten JSON files, which may contain comments. If several files are read, their objects and lists are
// merged. Each mistake is reported with its file, line and key.
class AuthoredJson {
public:
    void Read(const std::string& file, const std::string& text);
    void Check(const JsonType& type);                        // reports unknown keys and invalid values
    void Report(const std::string& path, const std::string& mistake);

    const Json& Get() const { return root; }
    // Each mistake has its file, line and path, for example "shop.json:12: bundles.2.id: unknown key".
    const std::vector<std::string>& GetMistakes() const { return mistakes; }

private:
    class Reader;
    struct Place {
        std::string file;
        int line;
    };

    Json root;
    std::map<std::string, Place> places;   // by path, such as "bundles.2.id"
    std::vector<std::string> mistakes;
};

}  // namespace Engine
