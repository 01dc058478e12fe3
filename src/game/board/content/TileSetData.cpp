#include "game/board/content/TileSetData.h"

#include <algorithm>

#include "engine/core/JsonRecord.h"
#include "engine/core/ParseJson.h"
#include "engine/graphics/Sprite.h"
#include "engine/platform/Resources.h"
#include "game/board/model/IBoardHost.h"
#include "game/foundation/logging/Assert.h"

namespace Engine {
namespace {

class JsonSprite final : public JsonTypeOf<SpriteRef, JsonType> {   // writes the name of a picture
public:
    Json Write(const void* value, JsonFields) const override { return IsDefault(value) ? "" : Cast(value)->name; }
    bool IsDefault(const void* value) const override { return !Cast(value); }

protected:
    void ReadNonNull(const Json& json, void* into) const override {
        const std::string name = ReadText(json);
        Cast(into) = name.empty() ? nullptr : Sprite::Find(name);
    }
    void CheckNonNull(const Json& json, const std::string&, const Report&) const override {
        const std::string name = ReadText(json);
        if (!name.empty() && !Sprite::Find(name)) throw JsonError("missing picture " + name);
    }
};

}  // namespace

template <>
const JsonType& GetJsonType<SpriteRef>() {
    static const JsonSprite type;
    return type;
}

}  // namespace Engine

namespace Corvex::Zuzivaz {
namespace {

using Assertions::Assert;
using Engine::Json;
using Engine::SpriteRef;

// Returns the picture for a face, a special tile or a shadow. If there is none, reports that and returns null.
template <class Type>
SpriteRef FindSprite(const std::map<Type, SpriteRef>& definitions, Type type) {
    const auto definition = definitions.find(type);
    if (definition != definitions.end()) return definition->second;
    Assert::IsTrue(false, "data != null: the tile set has no picture for " + Engine::ToName(type));
    return nullptr;
}

// The first value of each enum means "none", and FaceType::Count isn't a face. There are no pictures for these values.
constexpr bool NeedsPicture(auto type) { return type != decltype(type)(); }
constexpr bool NeedsPicture(FaceType face) { return face != FaceType::Random && face != FaceType::Count; }

// Reports an error if the tile set lists no picture for a value of the enum `Type`. Each value must be in the list, but values such
// as "none" can have an empty picture.
template <class Type>
void CheckDefinitions(const std::map<Type, SpriteRef>& definitions) {
    Assert::AreEqual(Engine::GetEnumNames<Type>().size(), definitions.size());
    for (const auto& [enumValue, name] : Engine::GetEnumNames<Type>()) {
        const SpriteRef sprite = FindSprite(definitions, enumValue);   // also reports values that aren't in the list
        const bool hasRequiredPicture = !NeedsPicture(enumValue) || sprite;
        Assert::IsTrue(hasRequiredPicture, "enumValue == 0 || sprite != null)");
    }
}

bool IsSuperBoosterActive(SpecialType specialType) {
    const IBoardHost* host = IBoardHost::Get();
    return specialType == SpecialType::Bomb && host && host->IsSuperBoosterActiveForBombs();
}

}  // namespace

// An envelope around a tile is drawn with a picture for each of its four sides. Returns one of them.
const SpriteRef& EnvelopeSprites::GetSprite(NeighbourFlags side) const {
    static const SpriteRef none;
    switch (side) {
        case NeighbourFlags::Left: return left;
        case NeighbourFlags::Right: return right;
        case NeighbourFlags::Top: return top;
        case NeighbourFlags::Bottom: return bottom;
        default: return none;
    }
}

void TileSetData::CheckAsserts() const {
    CheckDefinitions(faceDefinitions);
    CheckDefinitions(specialDefinitions);
    CheckDefinitions(shadowDefinitions);
    const bool areLayersApart = GetDepthOffset() != Engine::Vector3(0);   // otherwise, all layers would be drawn at the same place
    Assert::IsTrue(areLayersApart, "DepthOffset != default(Vector3)");
}

SpriteRef TileSetData::GetSpriteForFaceType(FaceType faceType) const { return FindSprite(faceDefinitions, faceType); }

SpriteRef TileSetData::GetSpriteForSpecialType(SpecialType specialType) const {
    return FindSprite(specialDefinitions, IsSuperBoosterActive(specialType) ? SpecialType::SuperBomb : specialType);
}

SpriteRef TileSetData::GetSpriteForSpecialTileType(SpecialType specialType) const {
    return IsSuperBoosterActive(specialType) ? superBoosterTile : specialTileSprite;
}

SpriteRef TileSetData::GetSpriteForShadowType(ShadowType shadowType) const {
    return FindSprite(shadowDefinitions, shadowType);
}

SpriteRef TileSetData::GetSpriteForLuggageType(LuggageType luggageType) const {
    Assert::IsTrue(luggageType != LuggageType::All, "A luggage tile cannot be of type ALL");   // only trunks can be
    const auto index = static_cast<std::size_t>(luggageType) - 1;   // the list has no picture for LuggageType::All
    return index < luggageSprites.size() ? luggageSprites[index] : nullptr;
}

TileSetData::Envelope TileSetData::GetSpritesForEnvelope(StoneType stoneType) const {
    const auto envelope = envelopes.find(stoneType);
    return envelope != envelopes.end() ? envelope->second : Envelope();
}

namespace {

Json Read(const std::string& name) {
    const auto text = Engine::Resources::ReadText("tilesets/" + name + ".json");
    if (!text) throw Engine::JsonError("missing file of tile set " + name);
    return Engine::CheckType(Engine::ParseJson(*text), Json::value_t::object);
}

// A tile set contains the pictures of all tiles. Sets that players can win have their own faces and shadows, but share all other
// pictures with the original set. This replaces the names of the original faces and shadows by those in the new set's `folder`.
// `part` is the description of the original set, or any value in it.
void UseOwnPictures(const std::string& folder, Json& part) {
    if (part.is_structured()) {
        for (Json& value : part) UseOwnPictures(folder, value);
        return;
    }
    if (!part.is_string()) return;
    const std::string picture = part;
    const bool hasNewPicture = picture.starts_with("tiles/face_") || picture.starts_with("tiles/shadow_");
    if (hasNewPicture) part = folder + picture.substr(picture.find('/'));
}

}  // namespace

// Tile sets that players can collect extend the original one: their files only name a folder with their own faces and shadows.
TileSetData LoadTileSet(const std::string& name) {
    Json description = Read(name);
    if (description.contains("extends")) {
        const std::string folder = Engine::ReadText(description["pictures"]);
        description = Read(Engine::ReadText(description["extends"]));
        UseOwnPictures(folder, description);
    }
    auto tileSet = Engine::FromJson<TileSetData>(description);
    tileSet.CheckAsserts();
    return tileSet;
}

const PositionProvider::Positions* PositionProvider::GetPositions(std::size_t giftCount) const {
    const auto found = std::ranges::find(giftPositionsByGiftAmount, giftCount,
                                         [](const Positions& layout) { return layout.positions.size(); });
    return found != giftPositionsByGiftAmount.end() ? &*found : nullptr;
}

}  // namespace Corvex::Zuzivaz
