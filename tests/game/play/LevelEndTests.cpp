#include "engine/scene/World.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/play/LevelTest.h"
#include "game/play/controller/DartMode.h"
#include "game/play/hud/PowerUpManager.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/storage/UserDataBehaviour.h"

namespace Corvex::Zuzivaz {

using Popup::PopupManager;

class LevelEndTest : public LevelTest {
protected:
    LevelSetting& GetRecord() {
        return DataFramework::Get<UserDataBehaviour>()->GetProgress().GetLevel(level->worldLevelIndex);
    }
    int GetHearts() { return DataFramework::Get<UserDataBehaviour>()->GetConsumables().GetHearts(); }
    void WaitForPopup(const std::string& name) {
        StepUntil([&] { return PopupManager::GetInstance().GetCurrentPopupName() == name; });
        Step(1);
    }
    void StartTimed() {
        LevelData data = DrawRow("aabb");
        data.timeToClear = 3;
        Start(data);
        Tap({0, 0, 0});   // the clock waits for the first tap
    }
};

TEST_F(LevelEndTest, WritesDownWhatAWinBrings) {
    Start(DrawRow("aabb"));
    const int hearts = GetHearts();
    PlayToWin();
    LeaveWonLevel();
    StepUntil([this] { return starter->leaveType.has_value(); });
    EXPECT_EQ(GetRecord().GetMaxScore(), GetModel().GetGameScore());
    EXPECT_EQ(GetRecord().GetStarCount(), level->GetStarsForScore(GetModel().GetGameScore()));
    EXPECT_EQ(GetRecord().GetWinCount(), 1);
    EXPECT_EQ(GetHearts(), hearts);
    EXPECT_TRUE(starter->progress.newLevelUnlocked);
    EXPECT_EQ(DataFramework::Get<UserDataBehaviour>()->GetProgress().GetMax(), (WorldLevelIndex{0, 1}));
}

TEST_F(LevelEndTest, WhoRunsOutOfTimeGoesOnWithMore) {
    StartTimed();
    WaitForPopup("PopupContinue");
    TapPopup("Panel/Yes");
    WaitForPlayer();
    EXPECT_GT(GetModel().GetTimedSecondsLeft(), 10);
    EXPECT_FALSE(controller->IsFrozen());
    PlayToWin();
}

TEST_F(LevelEndTest, WhoGivesUpLosesALife) {
    StartTimed();
    const int hearts = GetHearts();
    WaitForPopup("PopupContinue");
    TapPopup("Panel/No");
    WaitForPopup("PopupFail");
    TapPopup("Panel/RetryCloseButton");
    StepUntil([this] { return starter->leaveType.has_value(); });
    EXPECT_EQ(starter->leaveType, LeaveLevelType::Lose);
    EXPECT_EQ(GetRecord().GetRetries(), 1);
    EXPECT_EQ(GetRecord().GetLoses(), 1);
    EXPECT_EQ(GetHearts(), hearts - 1);
}

// Leaving right away is no attempt that makes the level easier.
TEST_F(LevelEndTest, CountsAsATryOnceAThirdIsCleared) {
    for (const int matches : {1, 2}) {
        Start(DrawRow("aaaaaaaa"));
        for (int i = 0; i < matches; ++i) PlayMove();
        Step(2);
        controller->OnGoogleBackButtonPressed();
        WaitForPopup("PopupAbortLevel");
        TapPopup("Panel/Yes");
        WaitForPopup("PopupFail");
        EXPECT_EQ(GetRecord().GetRetries(), matches - 1);
        EXPECT_EQ(GetRecord().GetLoses(), matches);
        TapPopup("Panel/RetryCloseButton");
        StepUntil([this] { return starter->leaveType.has_value(); });
    }
}

TEST_F(LevelEndTest, TakesTheDartAway) {
    Start(DrawRow("aabb"));
    controller->OnSpecialButtonClicked(SpecialType::Dart);
    WaitForPlayer();
    EXPECT_TRUE(controller->GetPowerUpManager()->GetDart()->IsExecuting());
    controller->QuitLevel();
    WaitForPopup("PopupFail");
    TapPopup("Panel/RetryCloseButton");
    StepUntil([this] { return starter->leaveType.has_value(); });
    Start(DrawRow("aabb"));
    EXPECT_FALSE(controller->GetPowerUpManager()->GetDart()->IsExecuting());
    PlayToWin();
}

}  // namespace Corvex::Zuzivaz
