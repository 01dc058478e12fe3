#include "game/content/ContentTypes.h"

#include <stdexcept>

#include "engine/core/JsonRecord.h"
#include "engine/graphics/SpriteRenderer.h"
#include "engine/platform/Resources.h"
#include "engine/scene/Templates.h"
#include "game/board/content/AllLevelsData.h"
#include "game/board/content/TileSetData.h"
#include "game/board/content/WorldData.h"
#include "game/content/WorldAssets.h"

namespace Corvex {
namespace {

using Engine::SceneObject;

template <class T>
std::any Share(T content) {
    return std::shared_ptr<const T>(std::make_shared<T>(std::move(content)));
}

template <class T>
T Need(T found, const std::string& name) {
    if (!found) throw std::runtime_error("no content " + name);
    return found;
}

// A background is a picture: without a template of its own it needs none.
std::any LoadBackground(const std::string& picture) {
    const auto sprite = Need(Engine::Sprite::Find(picture), picture);
    const auto object = Engine::Templates::Parse("<object name=\"Background\"><SpriteRenderer/></object>");
    object->GetComponent<Engine::SpriteRenderer>()->SetSprite(sprite);
    return std::shared_ptr<const SceneObject>(object);
}

const std::map<std::string_view, std::any (*)(const std::string& name)> types = {
    {"AllLevelsData", [](const std::string&) { return Share(Zuzivaz::LoadAllLevels()); }},
    {"Background", LoadBackground},
    {"SceneObject",
     [](const std::string& name) {
         return std::any(std::shared_ptr<const SceneObject>(
             Engine::Templates::Copy(*Need(Engine::Templates::Find(name), name))));
     }},
    {"Sprite", [](const std::string& name) { return std::any(Need(Engine::Sprite::Find(name), name)); }},
    {"TileSetData", [](const std::string& name) { return Share(Zuzivaz::LoadTileSet(name)); }},
    {"WorldAssets", [](const std::string& name) { return Share(Zuzivaz::LoadWorldAssets(name)); }},
    {"WorldData",
     [](const std::string& name) {
         return std::any(std::shared_ptr<const Zuzivaz::WorldData>(Zuzivaz::LoadWorld(name)));
     }},
};

}  // namespace

std::any LoadContent(const ContentCatalog::Entry& entry) {
    const auto type = types.find(entry.type);
    if (type == types.end()) throw std::runtime_error("no type of content " + entry.type);
    return type->second(entry.asset);
}

}  // namespace Corvex
