#include "BoardTest.h"

#include "engine/graphics/Canvas.h"
#include "engine/scene/World.h"
#include "game/play/views/FaceTileView.h"
#include "game/play/views/TrunkTileView.h"

using namespace Corvex::Zuzivaz;
using Engine::Handle;
using Engine::Vector2;

namespace {

using GameViewTest = BoardTest;

bool IsCloseTo(Vector2 a, Vector2 b) { return glm::distance(a, b) < 1e-3f; }

}  // namespace

TEST_F(GameViewTest, TilesLandOnceAroundTheMiddle) {
    Show({{"aabb", "aabb", "bbaa", "bbaa"}});
    EXPECT_GT(At(0, 0).GetTransform().GetPosition().y, 10);
    Step(3.5);
    EXPECT_EQ(landings, 1);

    const Vector2 upperLeft = At(0, 0).GetTransform().GetPosition(), lowerRight = At(2, 2).GetTransform().GetPosition();
    EXPECT_TRUE(IsCloseTo(lowerRight - upperLeft, TileView::OrdinarySize * Vector2(0.6f, -0.6f)));
    EXPECT_LT(glm::distance((upperLeft + lowerRight) * 0.5f, GetMiddle()), 0.1f);
}

// Each tile is drawn over the tiles to its left, above it, and in lower layers.
TEST_F(GameViewTest, TilesAreDrawnFromTheUpperLeftToTheLowerRight) {
    ShowAndLand({{"aabbaabb", "aabbaabb", "bbaabbaa", "bbaabbaa"}, {"..aaaa..", "..aaaa..", "........", "........"}});
    for (const auto& tile : view->GetTilesInPlay()) {
        const TilePosition at = tile->GetBounds().position;
        for (const auto& other : view->GetTilesInPlay()) {
            const TilePosition from = other->GetBounds().position;
            const bool isOver = at.z > from.z || (at.z == from.z && at != from && at.x >= from.x && at.y >= from.y);
            if (isOver) EXPECT_GT(tile->GetSortingOrder(), other->GetSortingOrder()) << at.ToString();
        }
    }
    EXPECT_EQ(At(2, 0, 1).GetShadowType(), ShadowType::OnTileWithLowerTileToRight);
    EXPECT_EQ(At(0, 0).GetShadowType(), ShadowType::OnGroundWithTileOnLeft);
}

TEST_F(GameViewTest, BoostersReplaceFaceTiles) {
    BoardOptions options;
    options.boosters = {BoostTypes::TwoAdditionalBombs};
    ShowAndLand({{"oo..oo..oo..oo", "oo..oo..oo..oo", "oo..oo..oo..oo", "oo..oo..oo..oo"}}, options);
    EXPECT_EQ(landings, 1);
    ASSERT_FALSE(view->GetBoosterTiles().empty());
    const Handle<TileView> bomb = view->GetBoosterTiles()[0], face = bomb->GetReplacedTile();
    EXPECT_FALSE(bomb->GetObject().IsActive());
    EXPECT_TRUE(IsCloseTo(face->GetTransform().GetPosition(), bomb->GetTransform().GetPosition()));

    bool isOver = false;
    view->ReplaceToBoosterTilesAnimation([&] { isOver = true; });
    Step(1);
    EXPECT_TRUE(isOver);
    EXPECT_TRUE(bomb->GetObject().IsActive());
    EXPECT_FALSE(face);
}

// When the last tile lands in a frame of half a second, the game may not have moved the others in this frame yet.
TEST_F(GameViewTest, BoostersAppearAtTheirPlacesInALongFrame) {
    BoardOptions options;
    options.boosters = {BoostTypes::TwoAdditionalBombs, BoostTypes::Bunny};
    const std::string row = "oo..oo..oo..oo..oo..oo";
    const LevelData drawn = DrawLevel({{row, row, row, row, row, row}});
    for (int board = 0; board < 25; ++board) {   // each time, the tiles land in another order, and at another time in the frame
        model = std::make_shared<GameModel>(drawn, options);
        const auto onLanded = [this] { view->ReplaceToBoosterTilesAnimation({}); };
        view->Init(*controller, model, /*mustCenterBoard=*/true, onLanded, /*isShuffle=*/false);
        const auto boosters = view->GetBoosterTiles();
        std::vector<Vector2> places;
        for (const auto& booster : boosters) places.push_back(booster->GetTransform().GetLocalPosition());
        Engine::World::Get().Step(0.02 * board);
        for (int frame = 0; frame < 10; ++frame) Engine::World::Get().Step(0.5);
        for (std::size_t i = 0; i < boosters.size(); ++i) {
            EXPECT_TRUE(boosters[i]->GetObject().IsActive());
            EXPECT_TRUE(IsCloseTo(boosters[i]->GetTransform().GetLocalPosition(), places[i])) << "board " << board;
        }
    }
}

// During a lesson, the player can tap tiles before the boosters have appeared.
TEST_F(GameViewTest, BoosterAnimationSkipsTilesThatWereAlreadyTaken) {
    BoardOptions options;
    options.boosters = {BoostTypes::TwoAdditionalBombs, BoostTypes::Bunny};
    ShowAndLand({{"oo..oo..oo..oo", "oo..oo..oo..oo", "oo..oo..oo..oo", "oo..oo..oo..oo"}}, options);
    ASSERT_GE(view->GetBoosterTiles().size(), 2);
    const Handle<TileView> matched = view->GetBoosterTiles()[0], face = matched->GetReplacedTile();
    matched->SetMarkedAsDestroyed(true);
    Step();
    EXPECT_TRUE(matched->GetObject().IsActive()) << "the booster is shown before it disappears";
    EXPECT_FALSE(face);
    matched->GetObject().SetActive(false);
    view->GetBoosterTiles()[1]->GetObject().DestroyImmediately();

    bool isOver = false;
    view->ReplaceToBoosterTilesAnimation([&] { isOver = true; });
    Step(1.5);
    EXPECT_TRUE(isOver);
    EXPECT_FALSE(matched->GetObject().IsActive());
}

// The player left the previous level while effects were playing.
TEST_F(GameViewTest, PooledViewsAreResetForTheNextLevel) {
    Show({{"aa..aa", "aa..aa"}});
    TileView& tile = At(0, 0);
    tile.ShowSelect();
    tile.ShowTileEffect(TileView::HintTileEffect);
    tile.SetMarkedAsDestroyed(true);
    tile.SetCracked(true);
    view->SetActivePauseMode(true);
    Step(0.6);
    view->ClearView(true);
    Step(0.5);
    EXPECT_TRUE(view->GetTilesInPlay().empty());

    ShowAndLand({{"aa..aa", "aa..aa"}});
    EXPECT_EQ(landings, 1);
    EXPECT_EQ(view->GetTilesInPlay().size(), 2u);
    for (const auto& each : view->GetTilesInPlay()) {
        EXPECT_FALSE(each->IsSelected() || each->IsCracked());
        EXPECT_FALSE(each->GetComponents().hintRenderer->GetObject().IsActive());
        for (const auto& renderer : each->GetRenderers()) EXPECT_EQ(renderer->GetAlpha(), 1);
        EXPECT_NEAR(each->GetTransform().GetPosition().y, GetMiddle().y, 0.1);
    }
}

TEST_F(GameViewTest, TilesTakeTheSameTimeToLandInEachLevel) {
    for (int level = 1; level <= 3; ++level) {
        Show({{"aa..aa", "aa..aa"}});
        Step(1);
        EXPECT_EQ(landings, level - 1);
        Step(0.5);
        EXPECT_EQ(landings, level);
        view->ClearView(false);
    }
}

TEST_F(GameViewTest, PoolKeepsItsViewsWhenTheSceneIsDestroyed) {
    Show({{"aa..aa", "aa..aa"}});
    const Handle<TileView> face = At(0, 0);
    view->GetObject().GetParent()->DestroyImmediately();
    Step();
    ASSERT_TRUE(face);
    EXPECT_FALSE(face->GetObject().IsActive());
}

TEST_F(GameViewTest, BoardShrinksToMakeRoomForABanner) {
    ShowAndLand({{"aa..aa", "aa..aa"}});
    const auto& transform = view->GetTransform();
    view->SetBannerSize(150);
    EXPECT_EQ(view->GetBannerSize(), 250);
    const float height = Engine::Canvas::referenceSize.y;
    EXPECT_NEAR(transform.GetLocalScale().y, 0.6f * (1 - 250 / height) - 0.05f, 1e-5);
    EXPECT_NEAR(transform.GetLocalPosition().y,
                view->GetSpawnTransformTileOffset().y * transform.GetLocalScale().y / 0.6f + 0.45f, 1e-5);
    view->SetBannerSize(0);
    EXPECT_NEAR(transform.GetLocalScale().y, 0.6f, 1e-6);
}

TEST_F(GameViewTest, CameraStaysWithinTheBackground) {
    ShowAndLand({{"aa..aa", "aa..aa"}});
    ASSERT_TRUE(view->IsBoardBgDownloadFinished());
    const Vector2 size = {7.5f, 13.34f}, background = {11, 17}, reach = (background - size) * 0.5f;
    const struct { Vector2 wanted, corrected; } cases[] = {
        {{0, 0}, {0, 0.5f}},
        {{9, 0}, {reach.x, 0.5f}},
        {{0, -9}, {0, GetMiddle().y - reach.y}},
        {{-9, 9}, {-reach.x, GetMiddle().y + reach.y}},
    };
    for (const auto& [wanted, corrected] : cases) {
        const Vector2 point = view->GetCorrectedCameraPoint({wanted - size * 0.5f, size});
        EXPECT_TRUE(IsCloseTo(point, corrected)) << point.x << ' ' << point.y;
    }
    const Vector2 wide = {23.7f, 13.34f};   // a view that shows the background's whole width
    EXPECT_TRUE(IsCloseTo(view->GetCorrectedCameraPoint({Vector2(2, 0) - wide * 0.5f, wide}), {0, 0.5f}));
    view->SetBannerSize(120);
    EXPECT_TRUE(IsCloseTo(view->GetCorrectedCameraPoint({size * -0.5f, size}), {0, -0.1f}));
}

TEST_F(GameViewTest, TrunkKeepsItsLuggageWhenItsViewIsRebuilt) {
    ShowAndLand({{"TTTTTT..aaLLLLaa", "TTTTTT..aaLLLLaa", "TTTTTT", "TTTTTT"}});
    auto& trunk = At<TrunkTileView>(0, 0);
    const auto suitcase = At(10, 0).GetComponents().tileRenderer->GetSprite();
    EXPECT_EQ(trunk.GetData().goal, 2);

    trunk.OpenTrunk();
    view->PlaceLid({0, 0, 0});
    trunk.AddItem(suitcase);
    trunk.AddItem(suitcase);
    const TrunkViewData packed = trunk.GetData();
    trunk.RemoveLastItem();
    EXPECT_EQ(trunk.GetData().collected, 1);

    view->Init(*controller, model, /*updateSpawnTransform=*/false, {}, /*isShuffle=*/true);   // rebuilds all views, as a shuffle does
    auto& rebuilt = At<TrunkTileView>(0, 0);
    rebuilt.ApplyData(packed);
    EXPECT_EQ(rebuilt.GetData().collected, 2);
    EXPECT_EQ(rebuilt.GetData().sprites, packed.sprites);
}
