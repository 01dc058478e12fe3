#pragma once

#include <gtest/gtest.h>

#include "engine/core/Log.h"
#include "game/Play.h"
#include "game/board/DrawnLevel.h"
#include "game/play/GameController.h"
#include "game/play/popups/ILevelStartLocation.h"
#include "game/state/trees/ProgressStruct.h"

namespace Corvex::Zuzivaz {

// Records how a level was left.
class LevelStarter : public Engine::Component, public ILevelStartLocation {
public:
    void ShowPlayPopup(std::shared_ptr<LevelData>, std::shared_ptr<LevelContext>, bool) override {}
    void LeaveLevel(LeaveLevelType type, const ProgressStruct& newProgress) override {
        leaveType = type;
        progress = newProgress;
    }

    std::optional<LeaveLevelType> leaveType;
    ProgressStruct progress;
};

// Opens the scene of a level, and plays by taps on the screen. Every logged error fails the test.
class LevelTest : public testing::Test {
protected:
    LevelTest();
    ~LevelTest() override;

    // Starts a level, and waits until the player can tap. All power-ups are unlocked from the default `index` on.
    void Start(LevelData newLevel, std::vector<BoostTypes> boosts = {}, WorldLevelIndex index = {0, 19});
    void Start(const std::vector<std::vector<std::string>>& layers) { Start(DrawLevel(layers)); }

    static LevelData DrawRow(std::string_view faces);   // one layer of unblocked tiles, such as "aabb"

    static void Step(double seconds = Play::frame) { Play::For(seconds); }
    void StepUntil(const std::function<bool()>& isReached, double atMost = 30, Play::Line line = Play::Line::current());
    void WaitForPlayer(Play::Line line = Play::Line::current()) {
        StepUntil([this] { return !controller->GetBlockInput() || IsOver(); }, 30, line);
    }

    void Tap(TilePosition position);        // taps the tile at this position
    void TapPopup(std::string_view path, Play::Line line = Play::Line::current());   // taps an object in the top popup
    void TapAt(const Engine::Transform& place) { Play::Tap(place); }
    void CloseMessages();     // closes messages of the shop, which has no store in tests
    void PlayMove();          // takes any possible move
    void PlayToEnd();         // plays until the level is won or lost
    void PlayToWin();
    void TryAgain();          // restarts a lost level
    void OpenGift(int box);   // opens a gift box of the win ceremony
    void LeaveWonLevel();     // opens a gift box, and closes the win ceremony
    bool IsOver() const { return GetModel().GetGameState() != GameState::Ongoing; }
    void ExpectViewsAgree() const;   // checks that the views match the model

    GameModel& GetModel() const { return *controller->GetModel(); }

    Engine::Handle<GameController> controller;
    Engine::Handle<LevelStarter> starter;
    std::shared_ptr<LevelData> level;
    std::vector<std::string> errors;

private:
    int logToken;
};

}  // namespace Corvex::Zuzivaz
