#pragma once

#include <filesystem>
#include <map>
#include <string>
#include <string_view>

#include "engine/graphics/Sprite.h"

namespace Corvex {

// First names and pictures of people at Facebook. The device keeps them for two days, so that a restart asks for nobody
// anew. Nothing here fails: what can't be read is missing, and what can't be written is asked for again.
class FacebookCache {
public:
    static bool IsId(std::string_view id);   // ids come from outside, and name files

    Engine::SpriteRef FindPicture(const std::string& id);
    Engine::SpriteRef KeepPicture(const std::string& id, const std::string& png);   // none if it isn't one

    std::string FindFirstName(const std::string& id);
    void KeepFirstName(const std::string& id, const std::string& name);

    void Clear();

private:
    static std::filesystem::path GetFolder();
    static std::filesystem::path GetPath(const std::string& id);

    std::map<std::string, Engine::SpriteRef> pictures;
    std::map<std::string, std::string> firstNames;
};

}  // namespace Corvex
