#include <algorithm>
#include <map>
#include <stdexcept>

#include "engine/graphics/Screen.h"
#include "game/board/content/LevelContext.h"
#include "game/events/Challenges.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/play/LevelTest.h"
#include "game/play/controller/Hints.h"
#include "game/play/controller/PowerUpPlayback.h"
#include "game/play/hud/GameUIManager.h"
#include "game/play/hud/PowerUpManager.h"
#include "game/play/hud/ScoreBehaviour.h"
#include "game/play/views/TileView.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"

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

    // Returns the score, and a description of each tile that includes whether the tile is blocked or open.
    std::vector<std::string> Describe() const {
        const auto score = controller->GetGameUI()->GetComponentInChildren<ScoreBehaviour>();
        std::vector<std::string> tiles = {std::to_string(score->GetScore())};
        for (const TileRef& tile : GetModel().GetAvailableTiles()) {
            const auto* trunk = tile->As<TrunkTileModel>();
            tiles.push_back(fmt::format("{}{}{}", tile->ToString(), tile->IsBlocked() ? " blocked" : "",
                                        trunk && trunk->isOpen ? " open" : ""));
        }
        std::ranges::sort(tiles);
        return tiles;
    }
};

TEST_F(UndoTest, UndoTakesBackOneMatchAfterAnother) {
    Start(DrawRow("aabbcc"));
    const auto atFirst = Describe();
    Match({0, 0, 0}, {4, 0, 0});
    EXPECT_FALSE(controller->CanUndo()) << "the matched tiles are still flying";
    StepUntil([this] { return controller->CanUndo(); });
    const auto afterOne = Describe();

    Match({8, 0, 0}, {12, 0, 0});
    EXPECT_FALSE(controller->CanUndo()) << "undo would take back the previous match";
    Undo();
    EXPECT_EQ(Describe(), afterOne);
    Undo();
    EXPECT_EQ(Describe(), atFirst);
    EXPECT_FALSE(controller->CanUndo());
    PlayToWin();
}

// The festival is for players who have finished all cities.
TEST_F(UndoTest, UndoWorksAtTheFestival) {
    GetPlayer().GetProgress().SetMaxLevel(50);
    level = std::make_shared<LevelData>(DrawRow("aabbcc"));
    level->Init(0.5f, {WorldLevelIndex::endOfContentWorld, 0}, /*number=*/241);
    level->seedIntervals.Add({.seed = 1, .winChance = 0.5f});
    controller->SetTileSet(std::make_shared<const TileSetData>(LoadTileSet("basic2")));
    controller->StartLevel(level, std::make_shared<EOCLevelContext>());
    Step(1);
    WaitForPlayer();
    Match({0, 0, 0}, {4, 0, 0});
    StepUntil([this] { return controller->GetPowerUpManager()->GetUndo()->IsEnabled(); });
}

// The match frees a teddy on the first board. On the second board, it opens a trunk, which then takes its luggage and disappears.
TEST_F(UndoTest, UndoRestoresGoalTilesThatAMatchHasFreed) {
    const std::pair<ChallengeType, std::vector<std::vector<std::string>>> boards[] = {
        {ChallengeType::Teddies, {{"EE..EE........", "EE..EE........"}, {"aa..bb..aa..bb", "aa..bb..aa..bb"}}},
        {ChallengeType::Trunks,
         {{"TTTTTT..LL..PPPPPP..KK", "TTTTTT..LL..PPPPPP..KK", "TTTTTT......PPPPPP....", "TTTTTT......PPPPPP...."},
          {"..aa....aa....bb....bb", "..aa....aa....bb....bb"}}},
    };
    Challenge& task = *DataFramework::Get<Challenges>()->dailyChallenges.at(0);
    for (const auto& [type, layers] : boards) {
        task.Init(type, 9);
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
        StepUntil([&] { return task.GetCollected() > 0; });
        EXPECT_EQ(task.GetCollected(), 2) << "the daily task must not count the undone move";
    }
}

// The board gets smaller on narrow screens, for example when the player folds the phone.
TEST_F(UndoTest, TilesReturnToTheirPlacesIfTheScreenChangesMeanwhile) {
    Start(DrawRow("aabb"));
    const auto getPlace = [this] { return controller->FindTileView(*GetModel()[{0, 0, 0}])->GetTransform().GetLocalPosition(); };
    const Engine::Vector3 before = getPlace();
    Match({0, 0, 0}, {4, 0, 0});
    StepUntil([this] { return controller->CanUndo(); });
    controller->OnSpecialButtonClicked(SpecialType::Undo);
    Step(0.3);
    Engine::Screen::SetSize({320, 800});
    Step(3);
    EXPECT_NEAR(glm::distance(getPlace(), before), 0, 0.001f);
}

// If restored tiles were drawn below the tiles that they cover, the player couldn't tap them.
TEST_F(UndoTest, DartDuringUndoKeepsTheDrawingOrderOfTiles) {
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
    EXPECT_NE(getOrders(), before) << "the dart's targets are drawn on top";
    controller->OnSpecialButtonClicked(SpecialType::Dart);
    Step(1);
    EXPECT_EQ(getOrders(), before);
}

TEST_F(UndoTest, UndoDoesntRestoreAHintForRemovedTiles) {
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
    // Matches the lit pair while the other tiles are still flying back.
    Match(lit[0]->GetBounds().position, lit[1]->GetBounds().position);
    Step(3);
    EXPECT_EQ(GetModel().GetAvailableTiles().size(), 4);
    for (const TileRef& tile : controller->GetHints().GetCurrentTiles()) EXPECT_FALSE(tile->IsCleared()) << tile->ToString();
}

TEST_F(UndoTest, UndoEndsAHintForTilesThatItBlocksAgain) {
    Start(DrawLevel({{"aappaa..pp", "aappaa..pp"}}));
    // A hint for flowers. The first match sets them free.
    controller->GetPowerUps().PlaySpecialResult(HintSpecialResult{1, {FaceType::FlowersPlum}});
    const auto getHintedCount = [this] { return controller->GetHints().GetCurrentTiles().size(); };
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(getHintedCount(), 0);
        Match({0, 0, 0}, {4, 0, 0});
        EXPECT_EQ(getHintedCount(), 2) << "the hint goes on";
        Undo();
    }
}

TEST_F(UndoTest, PowerUpsAndNewLevelsClearTheUndoHistory) {
    Start(DrawRow("aabbccdd"));
    Match({0, 0, 0}, {4, 0, 0});
    controller->OnSpecialButtonClicked(SpecialType::Hint);
    Step(3);
    EXPECT_FALSE(controller->CanUndo()) << "a power-up must end undo even while a match is being shown";

    Match({8, 0, 0}, {12, 0, 0});
    Start(DrawRow("aabbccdd"));
    Step(3);
    EXPECT_FALSE(controller->CanUndo()) << "the match belongs to the previous level";
}

TEST_F(UndoTest, ErrorInAnAnimationClearsTheUndoHistory) {
    Start(DrawRow("aabbcc"));
    Match({0, 0, 0}, {4, 0, 0});
    StepUntil([this] { return controller->CanUndo(); });
    controller->Enqueue(CommandLibrary::Commands::Do([] { throw std::runtime_error("on purpose"); }));
    StepUntil([this] { return !errors.empty(); });
    errors.clear();   // LevelTest would report the error as a failure
    WaitForPlayer();
    EXPECT_FALSE(controller->CanUndo()) << "the tiles of the match would return without a view";
    PlayToWin();
}

}  // namespace Corvex::Zuzivaz
