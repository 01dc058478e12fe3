#pragma once

#include <any>
#include <memory>
#include <string>

namespace Engine {
class ResourcePack;
}

namespace Corvex {

// Pictures that are bound late, all of one folder.
struct SpriteAtlas {
    std::shared_ptr<Engine::ResourcePack> pack;
};

// How content of one type is made of what lies under an address: a std::shared_ptr<const T>.
struct ContentType {
    std::any (*load)(const std::string& asset) = nullptr;   // throws if it can't
    bool isHeavy = false;                                   // takes longer than a frame may, and may run aside

    static const ContentType& Get(const std::string& name);
};

}  // namespace Corvex
