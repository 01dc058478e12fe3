#pragma once

#include <string>
#include <vector>

namespace Engine {

class ResourcePack;

// Pictures that are downloaded later: those in the folders "PU_…" of assets/art. Templates can use them before they are
// downloaded. They already have the right size, but they are invisible until a resource pack with their pixels is
// bound.
class LateSprites {
public:
    static std::vector<std::string> GetTags();                       // the folders of all late pictures that were used so far
    static void Bind(const std::string& tag, ResourcePack* pack);    // null makes the pictures invisible again
};

}  // namespace Engine
