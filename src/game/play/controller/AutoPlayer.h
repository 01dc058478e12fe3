#pragma once

#include <string>
#include <vector>

#include "engine/scene/Component.h"
#include "game/board/model/MoveResults.h"

namespace Corvex::Zuzivaz {

class GameController;

// Plays the current level automatically, or wins or loses it at once. Used by the development menu, and by tools that
// measure levels.
class AutoPlayer : public Engine::Component {
public:
    std::string replayLog;   // contains the tiles to tap, for example "[TilePosition: X:4 Y:0 Z:1]"; other text is skipped

    void AutoPlay(float timeScale);   // taps the tiles in replayLog, or chooses its own moves if replayLog is empty
    void ShowMove(const TapResult& result, float seconds);   // for moves that a tool has made; then waits for `seconds`

    // These functions only work in development builds.
    void OnWinButtonTriggered(int starAmount);
    void OnLoseButtonTriggered();
    std::string GetDebugText() const;
    std::string GetLevelInfo() const;

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Routine AutoPlayRoutine(float timeScale);
    Engine::Routine AutoPlayLogRoutine();
    Engine::Routine Tap(TilePosition position);
    static std::vector<TilePosition> ReadLog(const std::string& log);

    Engine::Handle<GameController> controller;
    Engine::RunningRoutine autoPlayRoutine;
};

}  // namespace Corvex::Zuzivaz
