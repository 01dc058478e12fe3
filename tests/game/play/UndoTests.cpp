#include <algorithm>
#include <map>

#include "game/play/LevelTest.h"
#include "game/play/controller/Hints.h"
#include "game/play/views/TileView.h"

namespace Corvex::Zuzivaz {

class UndoTest : public LevelTest {
protected:
    void Match(TilePosition first, TilePosition second) {
        Tap(first);
        Tap(second);
        WaitForPlayer();
    }
    void Undo() {
        StepUntil([this] { return controller->CanUndo(); });
        controller->OnSpecialButtonClicked(SpecialType::Undo);
        Step(3);
        ExpectViewsAgree();
    }

    // Every tile with what the board says of it.
    std::vector<std::string> Describe() const {
        std::vector<std::string> tiles;
        for (const TileRef& tile : GetModel().GetAvailableTiles()) {
            const auto* trunk = tile->As<TrunkTileModel>();
            tiles.push_back(fmt::format("{}{}{}", tile->ToString(), tile->IsBlocked() ? " blocked" : "",
                                        trunk && trunk->isOpen ? " open" : ""));
        }
        std::ranges::sort(tiles);
        return tiles;
    }
};

TEST_F(UndoTest, TakesBackOneMatchAfterAnother) {
    Start(DrawRow("aabbcc"));
    const auto atFirst = Describe();
    Match({0, 0, 0}, {4, 0, 0});
    EXPECT_FALSE(controller->CanUndo()) << "its tiles still fly";
    StepUntil([this] { return controller->CanUndo(); });
    const auto afterOne = Describe();

    Match({8, 0, 0}, {12, 0, 0});
    EXPECT_FALSE(controller->CanUndo()) << "it would be the match before";
    Undo();
    EXPECT_EQ(Describe(), afterOne);
    Undo();
    EXPECT_EQ(Describe(), atFirst);
    EXPECT_FALSE(controller->CanUndo());
    PlayToWin();
}

// Either match frees a teddy, or opens a trunk, which then takes its luggage and leaves.
TEST_F(UndoTest, PutsBackWhatAMatchHadSetFree) {
    const std::vector<std::vector<std::string>> boards[] = {
        {{"EE..EE........", "EE..EE........"}, {"aa..bb..aa..bb", "aa..bb..aa..bb"}},
        {{"TTTTTT..LL..PPPPPP..KK", "TTTTTT..LL..PPPPPP..KK", "TTTTTT......PPPPPP....", "TTTTTT......PPPPPP...."},
         {"..aa....aa....bb....bb", "..aa....aa....bb....bb"}},
    };
    for (const auto& layers : boards) {
        Start(layers);
        const auto before = Describe();
        const int goals = GetModel().GetToClearGoalsLeft();
        PlayMove();
        WaitForPlayer();
        EXPECT_EQ(GetModel().GetToClearGoalsLeft(), goals - 3);
        Undo();
        EXPECT_EQ(Describe(), before);
        EXPECT_EQ(GetModel().GetToClearGoalsLeft(), goals);
        PlayToWin();
    }
}

// Else they would lie below what they cover, where no finger reaches them.
TEST_F(UndoTest, TilesKeepTheirOrderIfADartIsTakenBeforeTheyAreBack) {
    Start(DrawRow("aabbcc"));
    const auto getOrders = [this] {
        std::map<std::string, int> orders;
        for (const TileRef& tile : GetModel().GetAvailableTiles()) {
            orders[tile->ToString()] = controller->FindTileView(*tile)->GetSortingOrder();
        }
        return orders;
    };
    const auto before = getOrders();
    Match({0, 0, 0}, {4, 0, 0});
    StepUntil([this] { return controller->CanUndo(); });
    controller->OnSpecialButtonClicked(SpecialType::Undo);
    Step(0.1);
    controller->OnSpecialButtonClicked(SpecialType::Dart);
    Step(3);
    EXPECT_NE(getOrders(), before) << "its targets are lifted";
    controller->OnSpecialButtonClicked(SpecialType::Dart);
    Step(1);
    EXPECT_EQ(getOrders(), before);
}

TEST_F(UndoTest, BringsNoHintBackForTilesThatHaveGone) {
    Start(DrawRow("aabbcc"));
    controller->OnSpecialButtonClicked(SpecialType::Hint);
    WaitForPlayer();
    const TileList lit = controller->GetHints().GetCurrentTiles();
    ASSERT_EQ(lit.size(), 2);
    const int others = lit[0]->GetBounds().position.x == 0 ? 8 : 0;
    Match({others, 0, 0}, {others + 4, 0, 0});
    StepUntil([this] { return controller->CanUndo(); });
    controller->OnSpecialButtonClicked(SpecialType::Undo);
    WaitForPlayer();
    Match(lit[0]->GetBounds().position, lit[1]->GetBounds().position);   // while the others still fly back
    Step(3);
    EXPECT_EQ(GetModel().GetAvailableTiles().size(), 4);
    for (const TileRef& tile : controller->GetHints().GetCurrentTiles()) EXPECT_FALSE(tile->IsCleared()) << tile->ToString();
}

TEST_F(UndoTest, EndsWithEverythingElseThatChangesTheBoard) {
    Start(DrawRow("aabbccdd"));
    Match({0, 0, 0}, {4, 0, 0});
    controller->OnSpecialButtonClicked(SpecialType::Hint);
    Step(3);
    EXPECT_FALSE(controller->CanUndo()) << "not even a match that was still on its way";

    Match({8, 0, 0}, {12, 0, 0});
    Start(DrawRow("aabbccdd"));
    Step(3);
    EXPECT_FALSE(controller->CanUndo()) << "it belongs to the level before";
}

}  // namespace Corvex::Zuzivaz
