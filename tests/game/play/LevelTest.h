#pragma once

#include <gtest/gtest.h>

#include "engine/core/Log.h"
#include "game/Play.h"
#include "game/board/DrawnLevel.h"
#include "game/play/GameController.h"
#include "game/play/popups/ILevelStartLocation.h"
#include "game/state/trees/ProgressStruct.h"

namespace Corvex::Zuzivaz {

// Notes how a level was left.
class LevelStarter : public Engine::Component, public ILevelStartLocation {
public:
    void ShowPlayPU(std::shared_ptr<LevelData>, std::shared_ptr<LevelContext>, bool) override {}
    void LeaveLevel(LeaveLevelType type, const ProgressStruct& newProgress) override {
        leaveType = type;
        progress = newProgress;
    }

    std::optional<LeaveLevelType> leaveType;
    ProgressStruct progress;
};

// The scene of a level, played by taps on the screen. Every error that is logged fails the test.
class LevelTest : public testing::Test {
protected:
    LevelTest();
    ~LevelTest() override;

    void Start(LevelData newLevel, std::vector<BoostTypes> boosts = {},
               WorldLevelIndex index = {0, 19});   // until the player may tap; at first all power-ups are known
    void Start(const std::vector<std::vector<std::string>>& layers) { Start(DrawLevel(layers)); }

    static LevelData DrawRow(std::string_view faces);   // "aabb": free tiles beside one another

    static void Step(double seconds = Play::frame) { Play::For(seconds); }
    void StepUntil(const std::function<bool()>& isReached, double atMost = 30, Play::Line line = Play::Line::current());
    void WaitForPlayer(Play::Line line = Play::Line::current()) {
        StepUntil([this] { return !controller->GetBlockInput() || IsOver(); }, 30, line);
    }

    void Tap(TilePosition position);        // where the player sees the tile
    void TapPopup(std::string_view path, Play::Line line = Play::Line::current());   // on the popup on top
    void TapAt(const Engine::Transform& place) { Play::Tap(place); }
    void CloseMessages();    // of the shop, which has no store here
    void PlayMove();   // any that there is
    void PlayToEnd();   // won or lost
    void PlayToWin();
    void TryAgain();    // after a loss
    void OpenGift(int box);   // of the ceremony, once they stand there
    void LeaveWonLevel();     // through the ceremony
    bool IsOver() const { return GetModel().GetGameState() != GameState::Ongoing; }
    void ExpectViewsAgree() const;   // with the board

    GameModel& GetModel() const { return *controller->GetModel(); }

    Engine::Handle<GameController> controller;
    Engine::Handle<LevelStarter> starter;
    std::shared_ptr<LevelData> level;
    std::vector<std::string> errors;

private:
    int logToken;
};

}  // namespace Corvex::Zuzivaz
