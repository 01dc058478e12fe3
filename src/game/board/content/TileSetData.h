#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/Math.h"
#include "game/board/model/TileBounds.h"
#include "game/words/TileTypes.h"

namespace Engine {
struct Sprite;
using SpriteRef = std::shared_ptr<const Sprite>;
}  // namespace Engine

namespace Corvex::Zuzivaz {

enum class ShadowType { None, OnGroundWithNoTileOnLeft, OnGroundWithTileOnLeft, OnTileWithLowerTileToRight };

struct EnvelopeSprites {
    Engine::SpriteRef top, bottom, left, right;

    const Engine::SpriteRef& GetSprite(NeighbourFlags side) const;   // null if `side` is UpperLayer or LowerLayer
};

// The pictures of a tile set, and the offset between its layers. Missing pictures are reported, and aren't drawn.
struct TileSetData {
    // The envelope around a tile. Its side is open if no neighbour is next to it, and if nothing lies on the tile.
    struct Envelope {
        EnvelopeSprites closed, open;
        Engine::SpriteRef seal;
    };
    struct Offset {
        float x = 0, y = 0, z = 0;
    };

    std::map<FaceType, Engine::SpriteRef> faceDefinitions;
    std::map<SpecialType, Engine::SpriteRef> specialDefinitions;
    std::map<ShadowType, Engine::SpriteRef> shadowDefinitions;
    std::map<StoneType, Envelope> envelopes;
    Engine::SpriteRef faceTileSprite, specialTileSprite, superBoosterTile, goldenTileSprite, bunnyTileSprite;
    Engine::SpriteRef teddyTileSprite, bigTeddyTileSprite, blockTileSprite;
    Engine::SpriteRef hintSprite, friendlySprite, dartedSprite;
    Engine::SpriteRef trunkLidSprite, openTrunkSprite, openTrunkLayer1Sprite, closedTrunkSprite;
    std::vector<Engine::SpriteRef> luggageSprites;   // in the order blue, pink, yellow
    Offset depthOffset;                              // offset of each layer from the layer below

    void CheckAsserts() const;

    // Bombs have different pictures while the super booster for bombs is active.
    Engine::SpriteRef GetSpriteForFaceType(FaceType faceType) const;
    Engine::SpriteRef GetSpriteForSpecialType(SpecialType specialType) const;
    Engine::SpriteRef GetSpriteForSpecialTileType(SpecialType specialType) const;   // the tile without its symbol
    Engine::SpriteRef GetSpriteForShadowType(ShadowType shadowType) const;
    Engine::SpriteRef GetSpriteForLuggageType(LuggageType luggageType) const;
    Engine::SpriteRef GetSpriteForTrunk(bool open) const { return open ? openTrunkSprite : closedTrunkSprite; }
    Envelope GetSpritesForEnvelope(StoneType stoneType) const;   // empty if the type isn't an envelope

    Engine::Vector3 GetDepthOffset() const { return {depthOffset.x, depthOffset.y, depthOffset.z}; }
};

using TileSetRef = std::shared_ptr<const TileSetData>;

// Loads a file from assets/tilesets. If the tile set is based on another tile set, the file only names the folder with its own
// faces and shadows.
TileSetData LoadTileSet(const std::string& name);

// The positions of gifts, depending on how many there are.
struct PositionProvider {
    struct Positions {
        std::vector<Engine::Vector2> positions;
        Engine::Vector2 scale = {1, 1};
        Engine::Vector2 textOffset = {0, 0};
    };

    std::vector<Positions> giftPositionsByGiftAmount;

    const Positions* GetPositions(std::size_t giftCount) const;
};

}  // namespace Corvex::Zuzivaz
