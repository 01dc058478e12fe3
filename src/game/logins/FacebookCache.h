#pragma once

#include <filesystem>
#include <map>
#include <string>
#include <string_view>

#include "engine/graphics/Sprite.h"

namespace Corvex {

// Caches first names and pictures of Facebook users on the device for two days. Errors are only logged: data that can't
// be read or written is requested again.
class FacebookCache {
public:
    static bool IsId(std::string_view id);   // checks whether `id` can safely be used as a file name

    Engine::SpriteRef FindPicture(const std::string& id);
    Engine::SpriteRef KeepPicture(const std::string& id, const std::string& png);   // returns null if `png` can't be read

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
