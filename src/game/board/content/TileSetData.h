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

    const Engine::SpriteRef& GetSprite(NeighbourFlags side) const;   // none above or below
};

// The pictures of the tiles that a player has chosen, and how these are stacked. What lacks a picture is reported, and
// shows none.
struct TileSetData {
    struct Envelope {   // closed sides hold the tile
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
    std::vector<Engine::SpriteRef> luggageSprites;   // blue, pink, yellow
    Offset depthOffset;                              // of a layer against the one below

    void CheckAsserts() const;

    // A bomb looks different while the super booster is active for bombs.
    Engine::SpriteRef GetSpriteForFaceType(FaceType faceType) const;
    Engine::SpriteRef GetSpriteForSpecialType(SpecialType specialType) const;
    Engine::SpriteRef GetSpriteForSpecialTileType(SpecialType specialType) const;   // its body
    Engine::SpriteRef GetSpriteForShadowType(ShadowType shadowType) const;
    Engine::SpriteRef GetSpriteForLuggageType(LuggageType luggageType) const;
    Engine::SpriteRef GetSpriteForTrunk(bool open) const { return open ? openTrunkSprite : closedTrunkSprite; }
    Envelope GetSpritesForEnvelope(StoneType stoneType) const;   // empty for stones without one

    Engine::Vector3 GetDepthOffset() const { return {depthOffset.x, depthOffset.y, depthOffset.z}; }
};

using TileSetRef = std::shared_ptr<const TileSetData>;

// Of a file below assets/tilesets. It may extend another one, and then only names the folder that has its own pictures.
TileSetData LoadTileSet(const std::string& name);

// Where to put gifts, by their number.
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
