#pragma once

#include <string>
#include <vector>

#include "engine/scene/Component.h"
#include "game/board/model/MoveResults.h"

namespace Corvex::Zuzivaz {

class GameController;

// Plays the level of its controller by itself, wins or loses it at once, and tells about it: for the development menu
// and for tools that measure levels.
class AutoPlayer : public Engine::Component {
public:
    std::string replayLog;   // any text in which the tapped tiles stand: "[TilePosition: X:4 Y:0 Z:1] …"

    void AutoPlay(float timeScale);                         // moves of its own, or those of the replay log
    void SampleTile(const TapResult& result, float time);   // shows a move that a tool has made, for so many seconds

    // Only in development builds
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
