#include <gtest/gtest.h>

#include "engine/core/Log.h"
#include "engine/graphics/Sprite.h"
#include "game/board/TestHost.h"
#include "game/board/content/TileSetData.h"

using namespace Corvex::Zuzivaz;

TEST(TileSet, TileSetsHaveAllPictures) {
    std::vector<std::string> complaints;
    const auto complain = [&](const std::string& message, const std::string&, Engine::LogType) {
        complaints.push_back(message);
    };
    const int listener = Engine::Log::AddListener(complain);
    for (const std::string name : {"sea", "garden", "bakery", "winter"}) {
        const TileSetData own = LoadTileSet(name);
        EXPECT_EQ(own.GetSpriteForFaceType(FaceType::Dots1)->name, "tiles_" + name + "/face_01");
        EXPECT_EQ(own.GetSpriteForLuggageType(LuggageType::Pink)->name, "tiles/luggage_pink");
        for (const auto& [face, picture] : own.faceDefinitions) {
            if (picture) EXPECT_EQ(picture->texture, own.faceTileSprite->texture) << "all faces must share one texture";
        }
    }
    const TileSetData set = LoadTileSet("basic2");
    EXPECT_EQ(complaints, std::vector<std::string>());
    EXPECT_EQ(set.GetSpriteForFaceType(FaceType::Dots1)->name, "tiles/face_01");
    EXPECT_EQ(set.GetSpriteForLuggageType(LuggageType::Pink)->name, "tiles/luggage_pink");

    Engine::Log::SetPrinting(false);
    EXPECT_FALSE(set.GetSpriteForLuggageType(LuggageType::All));
    EXPECT_FALSE(TileSetData().GetSpriteForFaceType(FaceType::Dots1));
    EXPECT_EQ(complaints.size(), 2);
    Engine::Log::RemoveListener(listener);
}

TEST(TileSet, PictureOfBombsChangesWithTheSuperBooster) {
    const TileSetData set = LoadTileSet("basic2");
    TestHost host;
    EXPECT_EQ(set.GetSpriteForSpecialType(SpecialType::Bomb)->name, "goods/bomb");
    host.isSuperBoosterActiveForBombs = true;
    EXPECT_EQ(set.GetSpriteForSpecialType(SpecialType::Bomb)->name, "goods/super_bomb");
    EXPECT_EQ(set.GetSpriteForSpecialTileType(SpecialType::Bomb)->name, "tiles/super_booster_tile");
    EXPECT_EQ(set.GetSpriteForSpecialTileType(SpecialType::Hint)->name, "tiles/special_tile");
}

TEST(TileSet, EnvelopesHaveFourSidesAndASeal) {
    const TileSetData set = LoadTileSet("basic2");
    const auto envelope = set.GetSpritesForEnvelope(StoneType::OpaqueNormal);
    EXPECT_EQ(envelope.closed.GetSprite(NeighbourFlags::Top)->name, "tiles/opaque_normal_envelope_closed_top");
    EXPECT_EQ(envelope.seal->name, "tiles/super_envelope_seal");
    EXPECT_FALSE(envelope.closed.GetSprite(NeighbourFlags::UpperLayer));
    EXPECT_FALSE(set.GetSpritesForEnvelope(StoneType::Friendly).seal);
}
