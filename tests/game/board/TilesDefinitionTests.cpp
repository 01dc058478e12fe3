#include <gtest/gtest.h>

#include <map>

#include "game/board/DrawnLevel.h"

using namespace Corvex::Zuzivaz;
using enum FaceType;

static std::vector<TileTypeTuple> GetPairs(const TilesDefinition& definition, const std::vector<FaceType>& fixed = {},
                                           std::vector<LevelDataTag> tags = {}) {
    TileList tiles;
    for (const FaceType face : fixed)
        tiles.push_back(TileModel::Create({{0, 0, 0, 2, 2, 1}, face, StoneType::None, 0}));
    LevelData level;
    level.tags = std::move(tags);
    return definition.GetTilePairs(tiles, level);
}

static const TilesDefinition none = {
    .dots = 0, .bamboo = 0, .characters = 0, .winds = 0, .dragons = 0, .flowers = 0, .seasons = 0};

static TilesDefinition With(int TilesDefinition::*suit, int count, bool quartets = false) {
    TilesDefinition definition = none;
    definition.*suit = count;
    definition.forceDotsQuartets = quartets;
    return definition;
}

TEST(TilesDefinition, DefaultDefinitionGivesTheClassicSet) {
    std::map<FaceType, int> counts;
    const auto pairs = GetPairs({});
    for (const TileTypeTuple& pair : pairs) ++counts[pair.item1];
    EXPECT_EQ(pairs.size(), 72);
    EXPECT_EQ(counts[Characters9], 2);
    EXPECT_EQ(counts[WindsNorth], 2);
    EXPECT_EQ((std::vector(pairs.end() - 4, pairs.end())),
              (std::vector<TileTypeTuple>{{FlowersPlum, FlowersOrchid},
                                          {FlowersChrysanthemum, FlowersBamboo},
                                          {SeasonsSpring, SeasonsSummer},
                                          {SeasonsAutumn, SeasonsWinter}}));
    EXPECT_FALSE(counts.contains(Bunny));
}

TEST(TilesDefinition, EachSuitGivesTheConfiguredNumberOfPairs) {
    const struct {
        TilesDefinition definition;
        std::vector<FaceType> firsts;
    } cases[] = {
        {With(&TilesDefinition::dots, 1), {}},
        {With(&TilesDefinition::dots, 5), {Dots1, Dots2}},
        {With(&TilesDefinition::dots, 3, true), {Dots1}},
        {With(&TilesDefinition::dots, 10, true), {Dots1, Dots1, Dots2, Dots2, Dots3}},
        {With(&TilesDefinition::dragons, 8), {DragonsRed, DragonsGreen, DragonsWhite, DragonsRed}},
        {With(&TilesDefinition::flowers, 5), {FlowersPlum, FlowersChrysanthemum, FlowersPlum}},
    };
    for (const auto& [definition, firsts] : cases) {
        std::vector<FaceType> dealt;
        for (const TileTypeTuple& pair : GetPairs(definition)) dealt.push_back(pair.item1);
        EXPECT_EQ(dealt, firsts);
    }
}

TEST(TilesDefinition, FixedFacesOfTheLayoutAreNotDealtAgain) {
    const TilesDefinition dots = With(&TilesDefinition::dots, 6);
    EXPECT_EQ(GetPairs(dots, {Dots2, Dots2}), (std::vector<TileTypeTuple>{{Dots1, Dots1}, {Dots3, Dots3}}));
    EXPECT_EQ(GetPairs(dots, {Dots2}).size(), 3);
    EXPECT_EQ(GetPairs(dots, {Dots2, Dots3}), (std::vector<TileTypeTuple>{{Dots2, Dots2}, {Dots3, Dots3}}));

    const TilesDefinition dogs = With(&TilesDefinition::dogs, 4);
    EXPECT_EQ(GetPairs(dogs).size(), 0);
    EXPECT_EQ(GetPairs(dogs, {}, {LevelDataTag::NewDogTile}).size(), 2);
    EXPECT_EQ(GetPairs(dogs, {Bunny, Bunny}, {LevelDataTag::NewDogTile}).size(), 0);
}

TEST(TilesDefinition, TooManyFixedFacesAreReported) {
    TilesDefinition definition = {.dragons = 2, .dogs = 4};
    std::vector<TileData> tiles(3, {{0, 0, 0, 2, 2, 1}, DragonsRed, StoneType::None, 0});
    EXPECT_EQ(definition.CheckErrors(tiles), "Invalid number of fixed Dragons faces, current: 3, max: 2\n");
    tiles.assign(2, {{0, 0, 0, 2, 2, 1}, Bunny, StoneType::None, 0});
    EXPECT_EQ(definition.CheckErrors(tiles), "");
    definition.useNewTileDistributions = true;
    EXPECT_EQ(definition.CheckErrors(tiles), "Invalid number of fixed Dogs faces, current: 2, should be: 4\n");
}
