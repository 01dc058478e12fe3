#pragma once

#include <any>
#include <memory>
#include <string>

namespace Engine {
class ResourcePack;
}

namespace Corvex {

// Pictures that are loaded when a screen needs them, all from one folder.
struct SpriteAtlas {
    std::shared_ptr<Engine::ResourcePack> pack;
};

// Loads assets of a certain type. The result is a std::shared_ptr<const T>.
struct ContentType {
    std::any (*load)(const std::string& asset) = nullptr;   // throws if the asset can't be loaded
    bool isHeavy = false;                                   // slow, so it runs on a background thread

    static const ContentType& Get(const std::string& name);
};

}  // namespace Corvex
