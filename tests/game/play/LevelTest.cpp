#include "game/play/LevelTest.h"

#include "engine/core/Clock.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/Screen.h"
#include "engine/input/Input.h"
#include "engine/scene/World.h"
#include "game/board/content/LevelContext.h"
#include "game/board/sampling/SamplerLogic.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/play/ZuzivazSceneManager.h"
#include "game/play/views/GameView.h"
#include "game/play/views/TileView.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/rewards/GiftBox.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex::Zuzivaz {

using Engine::World;
using Popup::PopupManager;

LevelTest::LevelTest() {
    logToken = Engine::Log::AddListener([this](const std::string& message, const std::string&, Engine::LogType type) {
        if (type != Engine::LogType::Log) errors.push_back(message);
    });
    Engine::Clock::Stop();
    Engine::Screen::SetSize(Engine::Canvas::referenceSize);
    DataFramework::GetInstance()->Init();
    StepUntil([] { return GetPlayer().IsInitialized(); });
    GetPlayer().Reset();
    World::Get().LoadScene("ZuzivazScene");
    StepUntil([] { return !ZuzivazSceneManager::IsNull(); });
    controller = ZuzivazSceneManager::GetInstance().GetGameController();
    starter = Engine::SceneObject::Create("Starter").AddComponent<LevelStarter>();
    Step();
}

LevelTest::~LevelTest() {
    World::Reset();   // tests that the game can be closed at any time
    Engine::Log::RemoveListener(logToken);
    EXPECT_EQ(errors, std::vector<std::string>());
}

void LevelTest::Start(LevelData newLevel, std::vector<BoostTypes> boosts, WorldLevelIndex index) {
    level = std::make_shared<LevelData>(std::move(newLevel));
    level->Init(0.5f, index, 60 * index.worldIndex + index.levelIndex + 1);
    const auto context = std::make_shared<TestLevelContext>();
    context->testSeed.seed = 1;
    context->boosts = std::move(boosts);
    UserConsumables& consumables = GetPlayer().GetConsumables();
    consumables.HandleLevelQuit(LeaveLevelType::Win);   // ends a level that the test has left unfinished
    consumables.RefillHearts();
    starter->leaveType = {};
    controller->InjectLevelStarter(starter);
    controller->SetTileSet(std::make_shared<const TileSetData>(LoadTileSet("basic2")));
    controller->StartLevel(level, context);
    Step(1);
    WaitForPlayer();
}

LevelData LevelTest::DrawRow(std::string_view faces) {
    std::string row;
    for (const char face : faces) row += {face, face, '.', '.'};
    return DrawLevel({{row, row}});
}

void LevelTest::StepUntil(const std::function<bool()>& isReached, double atMost, Play::Line line) {
    if (Play::Happens(isReached, atMost)) return;
    GTEST_FAIL_AT(line.file_name(), line.line()) << "not within " << atMost << " s; " << Play::DescribeScreen();
}

void LevelTest::Tap(TilePosition position) {
    const auto view = (*controller->GetView())[position];
    ASSERT_TRUE(view) << position.ToString();
    Engine::Input::Tap(Engine::Camera::GetMain()->WorldToScreen(view->GetTransform().GetPosition()));
    Step(0.05);
}

void LevelTest::TapPopup(std::string_view path, Play::Line line) {
    const auto popup = PopupManager::GetInstance().GetCurrentPopup();
    const auto target = popup ? popup->GetObject().Find(path) : nullptr;
    if (!target) GTEST_FAIL_AT(line.file_name(), line.line()) << path << " not found; " << Play::DescribeScreen();
    TapAt(target->GetTransform());
}

void LevelTest::CloseMessages() {
    while (PopupManager::GetInstance().GetCurrentPopupName() == "PopupMessage" && !HasFailure()) {
        TapPopup("Panel/CloseButton");
        Step(2);
    }
}

void LevelTest::PlayMove() {
    const auto move = Sampling::DumbSamplerLogic::Pick(GetModel());
    if (move.specialToTake) return Tap(move.specialToTake->GetBounds().position);
    Tap(move.pairToTake->item1->GetBounds().position);
    Tap(move.pairToTake->item2->GetBounds().position);
}

void LevelTest::PlayToEnd() {
    for (int moves = 0; !IsOver() && !HasFailure(); ++moves) {
        ASSERT_LT(moves, GetModel().GetAvailableTiles().size() + 100) << "taps have no effect";
        PlayMove();
        WaitForPlayer();
        if (!IsOver()) ExpectViewsAgree();
    }
}

void LevelTest::PlayToWin() {
    PlayToEnd();
    EXPECT_EQ(GetModel().GetGameState(), GameState::Won);
}

void LevelTest::TryAgain() {
    const auto isOpen = [](std::string_view name) {
        return PopupManager::GetInstance().GetCurrentPopupName() == name && !PopupManager::GetInstance().IsAnimating();
    };
    StepUntil([&] {
        const bool isAsking = PopupManager::GetInstance().GetCurrentPopupName().starts_with("PopupContinue");
        if (isAsking) TapPopup("Panel/No");   // some popups ask twice
        return isOpen("PopupFail");
    });
    Step(1);
    GetPlayer().GetConsumables().RefillHearts();   // so that the player can lose any number of times
    TapPopup("Panel/Retry");
    StepUntil([&] { return isOpen("PopupPlay"); });
    Step(1);
    TapPopup("Panel/Play");
    StepUntil([this] { return PopupManager::GetInstance().IsClear() && !IsOver() && !controller->GetBlockInput(); });
}

void LevelTest::OpenGift(int box) {
    const auto getBoxes = [] {
        return PopupManager::GetInstance().GetCurrentPopup()->GetComponentsInChildren<GiftBox>();
    };
    StepUntil([] { return PopupManager::GetInstance().GetCurrentPopupName() == "PopupWinCeremony"; });
    StepUntil([&] { return getBoxes().size() == 3; });
    Step(1);
    TapAt(getBoxes()[box]->GetButton()->GetTransform());
}

void LevelTest::LeaveWonLevel() {
    OpenGift(0);
    const auto next = PopupManager::GetInstance().GetCurrentPopup()->GetObject().Find("Gifts/NextCloseButton");
    StepUntil([&] { return next->GetComponent<Engine::Button>()->IsInteractable(); });
    TapAt(next->GetTransform());
}

void LevelTest::ExpectViewsAgree() const {
    const GameView& view = *controller->GetView();
    for (const TileRef& tile : GetModel().GetAvailableTiles()) {
        const auto shown = view[tile->GetBounds().position];
        ASSERT_TRUE(shown && shown->GetTileModel() == tile) << tile->ToString();
        EXPECT_TRUE(shown->GetObject().IsActive() && !shown->GetMarkedAsDestroyed()) << tile->ToString();
        EXPECT_GT(shown->GetTransform().GetLocalScale().x, 0.5f) << tile->ToString() << " can't be seen";
        const bool isMatchable = tile->Is<MatchableTileModel>() || tile->Is<SpecialTileModel>();
        if (isMatchable) EXPECT_EQ(shown->IsBlocked(), tile->IsBlocked()) << tile->ToString();
    }
    EXPECT_EQ(view.GetTilesInPlay().size(), GetModel().GetAvailableTiles().size());
}

}  // namespace Corvex::Zuzivaz
