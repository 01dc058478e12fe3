#include "game/content/ContentTypes.h"

#include <stdexcept>

#include "engine/core/JsonRecord.h"
#include "engine/graphics/SpriteRenderer.h"
#include "engine/graphics/Texture.h"
#include "engine/platform/ResourcePack.h"
#include "engine/platform/Resources.h"
#include "engine/scene/Templates.h"
#include "engine/text/FontStyle.h"
#include "game/board/content/AllLevelsData.h"
#include "game/board/content/TileSetData.h"
#include "game/board/content/WorldData.h"
#include "game/content/AvatarsProvider.h"
#include "game/content/WorldAssets.h"
#include "game/foundation/extensions/Translation.h"

namespace Corvex {
namespace {

using Engine::SceneObject;

constexpr float pixelsPerUnit = 100;   // a picture with 100 pixels is one unit wide in the world

template <class T>
std::any ShareAsset(T content) {
    return std::shared_ptr<const T>(std::make_shared<T>(std::move(content)));
}

// Returns `found`, or throws if it is empty.
template <class T>
T RequireFound(T found, const std::string& name) {
    if (!found) throw std::runtime_error("can't find the content " + name);
    return found;
}

// Makes the background of a level from a picture. The picture doesn't fill a wide window, so there is a mirrored copy on each side.
// Each type of content has a function such as this one, which returns the content as std::any.
std::any LoadBackground(const std::string& picture) {
    const auto sprite = RequireFound(Engine::Sprite::Find(picture), picture);
    sprite->texture->Preload();   // the picture is large, and is needed soon
    const auto background = Engine::Templates::Parse(
        R"(<object name="Background"><SpriteRenderer/>
            <object name="Left"><SpriteRenderer flipX="true"/></object>
            <object name="Right"><SpriteRenderer flipX="true"/></object>
        </object>)");
    const auto renderers = background->GetComponentsInChildren<Engine::SpriteRenderer>(/*withInactive=*/true);
    for (const auto& renderer : renderers) renderer->SetSprite(sprite);

    const float width = sprite->size.x / pixelsPerUnit;
    background->Find("Left")->GetTransform().SetLocalPosition({-width, 0, 0});
    background->Find("Right")->GetTransform().SetLocalPosition({width, 0, 0});
    return std::shared_ptr<const SceneObject>(background);   // callers only find this exact type in std::any
}

// Returns a pointer that doesn't own the template. Templates of the game always stay in memory, and those of a
// package as long as the package is open.
std::any FindTemplate(const std::string& name) {
    return std::shared_ptr<const SceneObject>(std::shared_ptr<void>(), RequireFound(Engine::Templates::Find(name), name));
}

std::any FindPicture(const std::string& name) { return RequireFound(Engine::Sprite::Find(name), name); }

// Returns all pictures of the package that is open now. Without a package, the atlas contains all pictures of the game. So the name
// of the atlas isn't needed.
std::any FindAtlas(const std::string&) {
    SpriteAtlas atlas;
    if (auto* pack = Engine::ResourcePack::GetCurrent()) {
        atlas.pack = pack->shared_from_this();
    } else {
        const auto index = RequireFound(Engine::Resources::Find("pictures/index.txt"), "pictures");
        atlas.pack = std::make_shared<Engine::ResourcePack>(index->parent_path().parent_path());
    }
    return ShareAsset(std::move(atlas));
}

std::any FindWorld(const std::string& name) {
    return std::shared_ptr<const Zuzivaz::WorldData>(Zuzivaz::LoadWorld(name));
}

// Reads downloaded translations. The game itself has no such file, because its own texts are in assets/texts.
std::any LoadTexts(const std::string&) {
    const auto text = Engine::Resources::ReadText("localization.json").value_or("{}");
    return ShareAsset(Engine::FromJson<LanguageTexts>(Engine::Json::parse(text)));
}

const std::map<std::string, ContentType, std::less<>> types = {
    {"AllLevelsData", {[](const std::string&) { return ShareAsset(Zuzivaz::LoadAllLevels()); }, true}},
    {"AvatarsProvider", {[](const std::string&) { return ShareAsset(LoadAvatars()); }}},
    {"Background", {LoadBackground}},
    {"FontStyle", {[](const std::string& name) { return ShareAsset(Engine::FontStyle::Get(name)); }}},
    {"Localization", {LoadTexts, true}},
    {"SceneObject", {FindTemplate}},
    {"Sprite", {FindPicture}},
    {"SpriteAtlas", {FindAtlas}},
    {"TileSetData", {[](const std::string& name) { return ShareAsset(Zuzivaz::LoadTileSet(name)); }}},
    {"WorldAssets", {[](const std::string& name) { return ShareAsset(Zuzivaz::LoadWorldAssets(name)); }}},
    {"WorldData", {FindWorld, true}},
};

}  // namespace

const ContentType& ContentType::Get(const std::string& name) {
    const auto type = types.find(name);
    if (type == types.end()) throw std::runtime_error("unknown type of content: " + name);
    return type->second;
}

}  // namespace Corvex
