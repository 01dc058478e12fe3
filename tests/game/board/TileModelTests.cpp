#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "game/board/model/TileModels.h"

using namespace Corvex::Zuzivaz;
using enum NeighbourFlags;

static const TileBounds bounds = {4, 4, 1, 2, 2, 1};

TEST(TileBounds, SideOfAnotherTileIsFound) {
    const struct {
        TileBounds other;
        NeighbourFlags side;
    } cases[] = {
        {{2, 4, 1, 2, 2, 1}, Left},       {{2, 3, 1, 2, 2, 1}, Left},       {{2, 2, 1, 2, 2, 1}, None},
        {{1, 4, 1, 2, 2, 1}, None},       {{6, 5, 1, 2, 2, 1}, Right},      {{5, 2, 1, 2, 2, 1}, Top},
        {{3, 6, 1, 2, 2, 1}, Bottom},     {{3, 3, 2, 2, 2, 1}, UpperLayer}, {{5, 5, 7, 2, 2, 1}, UpperLayer},
        {{4, 4, 0, 2, 2, 1}, LowerLayer}, {{2, 4, 2, 2, 2, 1}, None},       {{4, 6, 0, 2, 2, 1}, None},
    };
    for (const auto& [other, side] : cases) {
        EXPECT_EQ(bounds.FindSideOf(other), side) << other.ToString();
        EXPECT_FALSE(bounds.Intersects(other));
    }
    EXPECT_TRUE(bounds.Intersects({5, 3, 1, 2, 2, 1}));
}

TEST(TileModel, StoneDecidesWhichNeighboursBlockATile) {
    const struct {
        StoneType stone;
        NeighbourFlags neighbours;
        bool isBlocked, hasStone;
    } cases[] = {
        {StoneType::None, Left | Top | Bottom | LowerLayer, false, false},
        {StoneType::None, Left | Right, true, false},
        {StoneType::None, UpperLayer, true, false},
        {StoneType::Normal, Top | Bottom, false, false},
        {StoneType::OpaqueNormal, Right, true, true},
        {StoneType::Super, None, false, false},
        {StoneType::OpaqueSuper, Top, true, true},
        {StoneType::Friendly, Left | Right, false, true},
        {StoneType::Friendly, UpperLayer, true, true},
    };
    for (const auto& [stone, neighbours, isBlocked, hasStone] : cases) {
        const auto tile = TileModel::Create({bounds, FaceType::Dots1, stone, 0});
        const auto neighbour = TileModel::Create({bounds, FaceType::Dots2, StoneType::None, 0});
        for (const NeighbourFlags side : {Left, Right, UpperLayer, LowerLayer, Top, Bottom}) {
            if ((neighbours & side) == side) tile->AddNeighbour(side, *neighbour);
        }
        EXPECT_EQ(tile->IsBlocked(), isBlocked) << int(stone) << ' ' << int(neighbours);
        EXPECT_EQ(tile->IsInEnvelope(), hasStone) << int(stone) << ' ' << int(neighbours);
        EXPECT_EQ(tile->GetNeighbourFlags(), neighbours);
    }
}

TEST(TileModel, ClearReturnsTheTilesThatBecomeFree) {
    const auto make = [](int x, int z) {
        return TileModel::Create({{x, 0, z, 2, 2, 1}, FaceType::Dots1, StoneType::None, 0});
    };
    const auto left = make(0, 0), middle = make(2, 0), right = make(4, 0), above = make(2, 1);
    const auto link = [](TileModel& a, NeighbourFlags side, TileModel& b, NeighbourFlags opposite) {
        a.AddNeighbour(side, b);
        b.AddNeighbour(opposite, a);
    };
    link(*middle, Left, *left, Right);
    link(*middle, Right, *right, Left);
    link(*middle, UpperLayer, *above, LowerLayer);

    EXPECT_THAT(above->Clear(), testing::ElementsAre(middle));
    EXPECT_TRUE(middle->IsBlocked());
    EXPECT_THAT(right->Clear(), testing::ElementsAre(middle));
    EXPECT_FALSE(middle->IsBlocked());
    EXPECT_THAT(middle->Clear(), testing::IsEmpty());
    EXPECT_EQ(right->GetNeighbours(Left).front(), middle.get());   // cleared tiles keep their neighbours for undo
}

TEST(TileModel, FlowersMatchFlowersAndSeasonsSeasons) {
    const auto matches = [](FaceType a, FaceType b) {
        return FaceTileModel({bounds, a, StoneType::None, 0}).Matches(FaceTileModel({bounds, b, StoneType::None, 0}));
    };
    EXPECT_TRUE(matches(FaceType::FlowersPlum, FaceType::FlowersBamboo));
    EXPECT_TRUE(matches(FaceType::SeasonsSpring, FaceType::SeasonsWinter));
    EXPECT_FALSE(matches(FaceType::FlowersPlum, FaceType::SeasonsSpring));
    EXPECT_FALSE(matches(FaceType::Dots1, FaceType::Dots2));

    FaceTileModel tile({bounds, FaceType::Random, StoneType::None, 0});
    EXPECT_FALSE(tile.Matches(tile));
    tile.SetFaceType(FaceType::SeasonsAutumn);
    EXPECT_EQ(tile.GetTile(), FaceType::SeasonsSpring);
    EXPECT_EQ(tile.GetUndoFaceType(), FaceType::SeasonsAutumn);
}

TEST(TileModel, TileReturnsTheDataThatItWasCreatedFrom) {
    TileData trunk(bounds, TileType::Trunk, StoneType::None);
    trunk.luggageType = LuggageType::Pink;
    EXPECT_EQ(TileModel::Create(trunk)->GetBounds(), TileBounds(4, 4, 1, 6, 4, 1));
    for (const TileData& data : {trunk, TileData(bounds, FaceType::Bunny, StoneType::Super, 3),
                                 TileData(bounds, SpecialType::Combo, StoneType::Normal),
                                 TileData(bounds, TileType::Golden, StoneType::None)}) {
        EXPECT_EQ(TileModel::Create(data)->GetTileData(), data) << TileModel::Create(data)->ToString();
    }
    EXPECT_EQ(TileModel::Create({bounds, SpecialType::Dart, StoneType::None}), nullptr);
}

TEST(FaceTypeExtensions, EachSuitHasItsRangeOfFaces) {
    using enum FaceType;
    EXPECT_EQ(FaceTypeExtensions::GetRange(Random), std::pair(Dots1, Dots9));
    EXPECT_EQ(FaceTypeExtensions::GetRange(DragonsGreen), std::pair(DragonsRed, DragonsWhite));
    EXPECT_EQ(FaceTypeExtensions::GetRange(Golden), std::pair(Random, Random));
    EXPECT_EQ(SpecialTypeExtensions::ToContinuePopupShopReason(SpecialType::Bomb),
              Corvex::PopupShopReason::ContinueBomb);
    EXPECT_EQ(SpecialTypeExtensions::ToContinuePopupShopReason(SpecialType::Hint), Corvex::PopupShopReason::Unknown);
}
