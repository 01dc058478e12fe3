#include "engine/graphics/Camera.h"
#include "engine/graphics/Screen.h"
#include "engine/input/Input.h"
#include "engine/scene/World.h"
#include "engine/ui/Button.h"
#include "game/accounts/settings/PopupSettings.h"
#include "game/board/model/GameModel.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/maps/MapTest.h"
#include "game/maps/city/LevelButton.h"
#include "game/play/ZuzivazSceneManager.h"
#include "game/play/views/GameView.h"
#include "game/play/views/TileView.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/messages/PopupMessage.h"
#include "game/start/TitleTransition.h"
#include "game/tutorials/FTUEManager.h"
#include "game/tutorials/MapTutorials.h"

namespace Corvex {

class FirstLvlFTUE;

using Engine::Vector2;
using Popup::PopupManager;

namespace {

// Plays as a new player. Before each tap that the lesson asks for, the tests tap everywhere else on the
// screen. Nothing may happen then.
class FirstStartTest : public MapTest {
protected:
    FirstStartTest() { tutorials.areTutorialsEnabled = true; }

    void OpenMapForTheFirstTime() {
        Engine::World::Get().LoadScene("MenuScene");
        StepUntil([this] { return static_cast<bool>(map = Engine::World::Get().FindComponent<LevelMapBehaviour>(true)); });
        Engine::World::Get().FindComponent<TitleTransition>()->PlayTitleTransition(0);
        StepUntil([this] { return tutorials.IsRunningFTUE<StartGameFTUE>(); });
        Step(2);
    }

    static std::size_t CountTiles() {
        return Zuzivaz::ZuzivazSceneManager::IsNull()
                   ? 0
                   : Zuzivaz::ZuzivazSceneManager::GetInstance().GetGameController().GetView()->GetTilesInPlay().size();
    }

    void TapOnly(Vector2 right) {
        const auto getState = [this] {
            return std::tuple(tutorials.GetCurrentFTUEName(), PopupManager::GetInstance().GetStackedPopupNames(), CountTiles());
        };
        const auto before = getState();
        for (int i = 0; i < 20; ++i) {
            const Vector2 wrong = Engine::Screen::GetSize() * Vector2((i % 4 + 0.5f) / 4, (i / 4 + 0.5f) / 5);
            if (glm::distance(wrong, right) < 160) continue;
            Engine::Input::Tap(wrong);
            Step(0.05);
        }
        Step(0.3);
        ASSERT_EQ(getState(), before);
        Engine::Input::Tap(right);
        Step(0.1);
    }

    void TapTile(int index) {
        const auto view = controller->GetView()->GetTilesInPlay()[index];
        TapOnly(Engine::Camera::GetMain()->WorldToScreen(view->GetTransform().GetPosition()));
        Step(1.5);
    }

    FTUEManager& tutorials = *FTUEManager::GetInstance();
};

}  // namespace

TEST_F(FirstStartTest, FirstLevelAllowsOnlyTheTapsThatItAsksFor) {
    OpenMapForTheFirstTime();
    TapOnly(Engine::Camera::GetMain()->WorldToScreen(map->GetButton(0)->GetTransform().GetPosition()));

    StepUntil([this] { return tutorials.IsRunningFTUE<FirstLvlFTUE>(); });
    Step(3);
    const auto play = PopupManager::GetInstance().GetCurrentPopup()->GetObject().Find("Panel/Play");
    TapOnly(PopupManager::GetInstance().GetPopupCamera()->WorldToScreen(play->GetTransform().GetPosition()));

    StepUntil([] { return CountTiles() == 12; });
    controller = Zuzivaz::ZuzivazSceneManager::GetInstance().GetGameController();
    WaitForPlayer();
    Step(4);
    TapTile(1);
    TapTile(3);   // the first pair of the top row is gone now
    TapTile(0);
    TapTile(1);
    Step(3);
    TapTile(6);   // the pair on top
    TapTile(7);
    EXPECT_EQ(CountTiles(), 6u);
    EXPECT_FALSE(tutorials.HasPlayedFTUE<FirstLvlFTUE>());
    PlayToWin();
    Step(1);
    EXPECT_TRUE(tutorials.HasPlayedFTUE<FirstLvlFTUE>());
    EXPECT_FALSE(tutorials.IsRunning());
}

TEST_F(FirstStartTest, ExperimentLetsPlayersChooseTheirTileSetFirst) {
    DataFramework::Get<GameConfigBehaviour>()->GetExperimentConfiguration().UpdateContent(R"({"experiments": [
        {"experimentName": "003_ChooseTileset", "experimentGroup": "B", "configurationDelta": {"startTileSetId": 102}}]})");
    OpenMapForTheFirstTime();
    Engine::Input::Tap(Engine::Camera::GetMain()->WorldToScreen(map->GetButton(0)->GetTransform().GetPosition()));
    StepUntil([this] { return tutorials.IsRunningFTUE<FirstLvlFTUE>(); });
    Step(3);
    TapPopup("Panel/Play");
    StepUntil([] { return PopupManager::GetInstance().GetCurrentPopupName() == "ChooseTilesetIngameUI"; });
    Step(2);
    TapPopup("Panel/Other");
    Step(0.3);
    TapPopup("Panel/Ok");
    Step(3);
    controller = Zuzivaz::ZuzivazSceneManager::GetInstance().GetGameController();
    TapTile(1);
    TapTile(3);
    EXPECT_EQ(CountTiles(), 10u);
}

// The player changes the language in the settings. First they open the settings while the lesson is
// running, then just as it starts.
TEST_F(FirstStartTest, FirstLessonContinuesAfterALanguageChange) {
    const auto waitFor = [this](const char* popup) {
        StepUntil([popup] { return PopupManager::GetInstance().GetCurrentPopupName() == popup; });
        Step(0.5);
    };
    OpenMapForTheFirstTime();
    for (const bool isLessonFirst : {true, false}) {
        SCOPED_TRACE(isLessonFirst);
        if (!isLessonFirst) {
            tutorials.EndFTUE();
            ASSERT_TRUE(tutorials.TryStartFTUE<StartGameFTUE>(Attention::TakeFromOthers(), [this](StartGameFTUE& lesson) {
                lesson.levelButton = map->GetButton(0)->GetComponent<Engine::Button>();
                lesson.avatarObject = map->GetAvatar();
            }));
        }
        PopupManager::GetInstance().ShowPopup<Zuzivaz::PopupSettings>();
        waitFor("PopupSettings");
        TapPopup("Panel/View/Rows/Languages");
        waitFor("PopupLanguages");
        TapPopup(isLessonFirst ? "Panel/View/Rows/German" : "Panel/View/Rows/French");
        waitFor("PopupMessage");
        Step(4);
        while (PopupManager::GetInstance().HasOpenPopup()) {
            TapPopup("Panel/CloseButton");
            Step(1);
        }
        Step(4);
        ASSERT_TRUE(tutorials.IsRunningFTUE<StartGameFTUE>());
    }
    TapOnly(Engine::Camera::GetMain()->WorldToScreen(map->GetButton(0)->GetTransform().GetPosition()));
    StepUntil([this] { return tutorials.IsRunningFTUE<FirstLvlFTUE>(); });
}

// For example a gift, from the link with which a new player has started the game.
TEST_F(FirstStartTest, WhatWaitsOnTheMapDoesNotOpenBeforeTheFirstLevel) {
    OpenMapForTheFirstTime();
    auto& popups = PopupManager::GetInstance();
    popups.EnqueueUiBlockingCommands(popups.ShowWhenFree<Zuzivaz::PopupMessage>(Zuzivaz::MessageData()));
    Step(1);
    TapOn(*map->GetButton(0));
    StepUntil([&] { return !popups.GetCurrentPopupName().empty(); });
    EXPECT_EQ(popups.GetStackedPopupNames(), "PopupPlay");
}

TEST_F(FirstStartTest, ATapOnTheAvatarOpensItsLevel) {
    OpenMapForTheFirstTime();
    const auto figure = map->GetAvatar()->Find("Figure")->GetComponent<Engine::Graphic>();
    Engine::Input::Tap(Engine::Camera::GetMain()->WorldToScreen({figure->GetWorldBounds().GetCenter(), 0}));
    StepUntil([this] { return tutorials.IsRunningFTUE<FirstLvlFTUE>(); });
}

TEST_F(FirstStartTest, InterruptedLessonsStartAgain) {
    OpenMapForTheFirstTime();
    tutorials.EndFTUE();
    Step(1);
    EXPECT_FALSE(tutorials.HasPlayedFTUE<StartGameFTUE>());
    TapOn(*map->GetButton(0));
    StepUntil([this] { return tutorials.IsRunningFTUE<FirstLvlFTUE>(); });
    Step(1);
    PopupManager::GetInstance().GetCurrentPopup()->ClosePopup();
    Step(2);
    EXPECT_FALSE(tutorials.IsRunning());
    TapOn(*map->GetButton(0));
    StepUntil([this] { return tutorials.IsRunningFTUE<FirstLvlFTUE>(); });
}

}  // namespace Corvex
