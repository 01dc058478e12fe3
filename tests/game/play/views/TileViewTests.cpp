#include "BoardTest.h"

#include "game/foundation/commands/Commands.h"
#include "game/play/views/FaceTileView.h"
#include "game/play/views/TileViewKinds.h"

using namespace Corvex::Zuzivaz;

namespace {

using TileViewTest = BoardTest;
using Status = TileView::TileUserInputStatus;

}  // namespace

TEST_F(TileViewTest, ShakingTileIgnoresTouchesAndReturnsToItsPlace) {
    ShowAndLand({{"aaXXaa", "aaXXaa"}});
    TileView& tile = At(0, 0);
    const auto place = tile.GetTransform().GetLocalPosition();
    EXPECT_TRUE(tile.ShowShake());
    Step(0.1);
    EXPECT_NE(tile.GetTransform().GetLocalPosition(), place);
    EXPECT_EQ(tile.GetUserInputStatus(), Status::IsBlockedByAnimation);
    Step(0.5);
    EXPECT_NEAR(tile.GetTransform().GetLocalPosition().x, place.x, 1e-5);
    EXPECT_NE(tile.GetUserInputStatus(), Status::IsBlockedByAnimation);
    EXPECT_FALSE(At(2, 0).ShowShake());   // blocks don't shake
}

TEST_F(TileViewTest, HintGlowsUntilItIsEnded) {
    ShowAndLand({{"aa..aa", "aa..aa"}});
    TileView& tile = At(0, 0);
    const auto isGlowing = [&] { return tile.GetComponents().hintRenderer->GetObject().IsActive(); };
    tile.ShowTileEffect(TileView::HintTileEffect);
    Step(3);
    EXPECT_TRUE(isGlowing());
    tile.EndHighlighting(false);
    Step(0.9);
    EXPECT_FALSE(isGlowing());

    tile.ShowTileEffect(TileView::HintTileEffect);
    Step(0.2);
    tile.EndHighlighting(true);
    Step(0.35);
    EXPECT_FALSE(isGlowing());

    tile.ShowTileEffect(TileView::HintTileEffect);
    tile.EndHighlighting(false);
    Step();
    tile.ShowTileEffect(TileView::HintTileEffect);
    Step(1);
    EXPECT_TRUE(isGlowing()) << "the hint began again at once";
    tile.EndHighlighting(true);
    Step(0.35);

    tile.SetCracked(true);
    tile.ShowTileEffect(TileView::HintTileEffect);
    Step(0.2);
    EXPECT_FALSE(isGlowing());
}

TEST_F(TileViewTest, EnvelopeIsOpenOnItsFreeSide) {
    ShowAndLand({{"nnaa", "nnaa"}});
    const EnvelopeRenderers& envelope = At(0, 0).GetComponents().envelopeRenderers;
    const auto sprites = controller->GetTileSet()->GetSpritesForEnvelope(StoneType::Normal);
    EXPECT_TRUE(envelope.go->IsActive());
    EXPECT_EQ(envelope.left->GetSprite(), sprites.open.left);
    EXPECT_EQ(envelope.right->GetSprite(), sprites.closed.right);
    EXPECT_EQ(envelope.seal->GetSprite(), sprites.seal);
    EXPECT_FALSE(At(2, 0).GetComponents().envelopeRenderers.go->IsActive());

    // If undo blocks the tile again, its envelope gets a seal again.
    At(0, 0).SetBlocked(false, false);
    EXPECT_FALSE(envelope.seal->GetSprite());
    At(0, 0).SetBlocked(true, false);
    EXPECT_EQ(envelope.seal->GetSprite(), sprites.seal);
}

TEST_F(TileViewTest, DogReplacesAFaceTile) {
    ShowAndLand({{"yyaayyaa", "yyaayyaa"}});
    auto& dog = At<FaceTileView>(0, 0);
    const auto old = Engine::SceneObject::Instantiate("FaceTileView").GetComponent<FaceTileView>();
    old->Init(*controller, model->GetAvailableTiles()[1], nullptr);
    dog.Init(*controller, dog.GetTileModel(), old);

    CommandLibrary::Commands::RunOn(dog.SwitchTiles(), *controller);
    const auto picture = [&] { return old ? "face" : "dog"; };
    Step(0.4);
    EXPECT_STREQ(picture(), "face");
    Step(0.3);
    EXPECT_STREQ(picture(), "dog");
}

// A dimmed tile gets its normal color as soon as it is free.
TEST_F(LevelTest, HighlightBoosterDimsBlockedTiles) {
    Start({{"aabbccbbaa", "aabbccbbaa"}, {"....cc", "....cc"}});
    GetModel().AddBooster(BoostTypes::HighlightPlayableTiles);
    GameView& view = *controller->GetView();
    const auto getColor = [&](TilePosition at) { return view[at]->GetColor(); };
    EXPECT_EQ(getColor({2, 0, 0}), TileView::ColorNormal);
    view.ShowHighlightEffect({});
    Step(3);
    EXPECT_EQ(getColor({0, 0, 0}), TileView::ColorNormal);
    EXPECT_EQ(getColor({2, 0, 0}), TileView::ColorGreyedOut);

    Tap({0, 0, 0});
    Tap({8, 0, 0});
    Step(1);
    EXPECT_EQ(getColor({2, 0, 0}), TileView::ColorNormal);
}

TEST_F(LevelTest, FlashlightNeverDarkensBlocks) {
    Start(DrawLevel({{"aaXXaa", "aaXXaa"}}));
    GetModel().AddBooster(BoostTypes::HighlightPlayableTiles);
    GameView& view = *controller->GetView();
    const TileView& block = *view[{2, 0, 0}];
    view.ShowHighlightEffect({});
    for (double time = 0; time < 3 && !HasFailure(); time += Corvex::Play::frame) {
        Step();
        EXPECT_EQ(block.GetColor(), TileView::ColorNormal) << "after " << time << " s";
    }
}
