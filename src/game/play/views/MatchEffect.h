#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "engine/scene/Component.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/words/TileTypes.h"

namespace Corvex::Zuzivaz {

class GameController;
class TileView;
class WatermarkTileView;

struct MatchEffectData {
    using Actions = std::vector<std::function<void()>>;

    Engine::Handle<GameController> gameController;
    Engine::Handle<TileView> tileA, tileB;
    int score = 0;
    int combo = 1;                               // the multiplier that is in it
    std::optional<Engine::Vector3> targetUndo;   // the undo button, if the tiles fly there
    bool isUndoing = false;                      // they come back from it
    Actions finishedCallbacks = {};              // the match is done, and the next one may begin
    Actions finishedUndoAnimCallbacks = {};      // the tiles are about to arrive at the button, or back on the board
    Actions landedCallbacks = {};                // nothing moves the tiles any more
    SpecialType specialType = SpecialType::None;
};

struct ScoreAndWatermarkEffectData {
    Engine::Vector3 position = {0, 0, 0};
    int score = 0;
    Engine::Handle<TileView> tile;   // or none
};

// Lets tiles leave the board, and come back to it. Each match takes a copy of the template, which plays one of these
// and destroys itself, also when the board is cleared meanwhile:
//
//     MatchEffect& effect = SceneObject::Instantiate(matchEffectTemplate);
//     effect.ShowMatchEffectSelf({.gameController = this, .tileA = a, .tileB = b, .score = 40}, true);
class MatchEffect : public Engine::Component {
    using CommandEnumerator = CommandLibrary::CommandEnumerator;
    template <class T> using Handle = Engine::Handle<T>;
    using Vector3 = Engine::Vector3;

public:
    void ShowMatchEffectSelf(const MatchEffectData& data, bool producesUndoTiles);
    void ShowDartEffectSelf(const MatchEffectData& data);
    void ShowBonusScoreAndWatermarkEffectSelf(const MatchEffectData& data);          // one tile left at the end
    void ShowScoreAndWatermarkEffectSelf(const ScoreAndWatermarkEffectData& data);   // one that has left by itself

    // Matches of a storm follow each other faster and faster: 1 is the usual time, 0 the shortest.
    void OverRideDurations(float factor) { durationFactor = factor; }
    void SetLastEffect(bool isLast) { isLastEffect = isLast; }
    void SetScoreBar(Vector3 place) { scoreBar = place; }   // towards which points drift

    // Until the next match may begin. The template answers, too.
    float GetMatchEffectDuration() const { return GetDuration(durationFactor); }
    float GetDuration(float factor) const;
    float GetMatchEffectUndoDuration() const;

    void UpdateTileWatermarkSkin();   // of the template, at the start of a level

    void Describe(Engine::Fields& fields) override;

private:
    // The way of one tile: aside, to the other one, and perhaps on to the undo button.
    struct Flight {
        Handle<TileView> tile;
        Vector3 start, aside, together;
        Vector3 undo = {0, 0, 0};
        float undoTurn = 0;   // degrees
    };

    void Show(CommandEnumerator effect, int points, int combo = 1);
    void Vanish();

    CommandEnumerator ShowMatchEffect(MatchEffectData data, bool producesUndoTiles);
    CommandEnumerator ShowDartEffect(MatchEffectData data);
    CommandEnumerator ShowBonusScoreAndWatermarkEffect(MatchEffectData data);
    CommandEnumerator ShowScoreAndWatermarkEffect(ScoreAndWatermarkEffectData data);

    std::pair<Flight, Flight> PlanFlights(const MatchEffectData& data) const;
    CommandEnumerator MeetAnimation(Flight flight);
    CommandEnumerator NormalMatchAnimation(Flight flight);
    CommandEnumerator StormMatchAnimation(Flight flight, Vector3 middle);
    CommandEnumerator StoreInUndoMatchAnimation(Flight flight);
    CommandEnumerator UndoingAnimation(Flight flight);

    CommandEnumerator MatchScoreSequence(Vector3 middle);
    CommandEnumerator ScoreCommandSequence(Vector3 position);
    CommandEnumerator DriftToScoreBar();
    CommandEnumerator WatermarkCommandSequence(Handle<TileView> tile, int index);

    // The template
    float moveTogetherDuration = 0, moveApartDuration = 0, waitDuration = 0;   // seconds
    float moveTogetherDurationMin = 0, moveApartDurationMin = 0, waitDurationMin = 0;
    float effectDurationOffsetMin = 0, effectDurationMin = 0;
    Handle<Engine::SceneObject> score;
    std::vector<Engine::Color> comboColors;              // of the score, from x1 on
    std::vector<Handle<WatermarkTileView>> watermarks;   // of tile A and tile B
    Handle<Engine::SceneObject> stormPartical, stormParticalBig;

    float durationFactor = 1;
    bool isLastEffect = false;
    Vector3 scoreBar = {0, 0, 0};
};

}  // namespace Corvex::Zuzivaz
