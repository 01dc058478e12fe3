#pragma once

#include <map>
#include <string>
#include <vector>

#include <nlohmann/json.hpp>

#include "engine/core/Json.h"
#include "engine/core/JsonType.h"

namespace Engine {

// JSON that people write, with comments and in as many files as they like: objects and lists that several files give
// are joined. Whoever makes a mistake is told its file, line and key.
class AuthoredJson {
public:
    void Read(const std::string& file, const std::string& text);
    void Check(const JsonType& type);                        // for keys and values that the type doesn't know
    void Report(const std::string& path, const std::string& mistake);

    const Json& Get() const { return root; }
    // Such as "shop.json:12: bundles.2.id: unknown key".
    const std::vector<std::string>& GetMistakes() const { return mistakes; }

private:
    class Reader;
    struct Place {
        std::string file;
        int line;
    };

    Json root;
    std::map<std::string, Place> places;   // by path
    std::vector<std::string> mistakes;
};

}  // namespace Engine
