#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "engine/scene/Component.h"
#include "game/board/model/TileTypes.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex::Zuzivaz {

class GameController;
class TileView;

struct MatchEffectData {
    using Actions = std::vector<std::function<void()>>;

    Engine::Handle<GameController> gameController;
    Engine::Handle<TileView> tileA, tileB;
    int score = 0;
    std::optional<Engine::Vector3> targetUndo;   // the undo button, if the tiles fly there
    bool isUndoing = false;                      // they come back from it
    Actions finishedCallbacks = {};              // the match is done, and the next one may begin
    Actions finishedUndoAnimCallbacks = {};      // the tiles have arrived at the button, or on the board again
    SpecialType specialType = SpecialType::None;
};

struct ScoreAndWatermarkEffectData {
    Engine::Vector3 position = {0, 0, 0};
    int score = 0;
    Engine::Handle<TileView> tile;   // or none
};

// Lets tiles leave the board, and come back to it. Each match takes a copy of the template, which plays one of these and
// destroys itself:
//
//     MatchEffect& effect = SceneObject::Instantiate(matchEffectTemplate);
//     effect.ShowMatchEffectSelf({.gameController = this, .tileA = a, .tileB = b, .score = 40}, true);
class MatchEffect : public Engine::Component {
public:
    void ShowMatchEffectSelf(const MatchEffectData& data, bool producesUndoTiles);
    void ShowDartEffectSelf(const MatchEffectData& data);
    void ShowBonusScoreAndWatermarkEffectSelf(const MatchEffectData& data);          // one tile left at the end
    void ShowScoreAndWatermarkEffectSelf(const ScoreAndWatermarkEffectData& data);   // one that has left by itself

    // Matches of a storm follow each other faster and faster: 1 is the usual time, 0 the shortest.
    void OverRideDurations(float factor) { durationFactor = factor; }
    void SetLastEffect(bool isLast) { isLastEffect = isLast; }

    // Until the next match may begin. The template answers, too.
    float GetMatchEffectDuration() const { return GetDuration(durationFactor); }
    float GetDuration(float factor) const;
    float GetMatchEffectUndoDuration() const;

    void UpdateTileWatermarkSkin();   // of the template, at the start of a level

private:
    float durationFactor = 1;
    bool isLastEffect = false;
};

}  // namespace Corvex::Zuzivaz
