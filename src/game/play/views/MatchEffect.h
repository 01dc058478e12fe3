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
    int combo = 1;                               // the multiplier that `score` already includes
    std::optional<Engine::Vector3> undoButtonPosition;   // empty if the tiles don't fly there
    bool isUndoing = false;   // the tiles return from the undo button to the board
    Actions onNextMatchAllowed = {};
    Actions onUndoButtonChange = {};   // called just before the tiles reach the undo button
    Actions onTilesStopped = {};
    Actions onTilesAreBack = {};       // only called if `isUndoing` is true
    SpecialType specialType = SpecialType::None;
};

struct ScoreAndWatermarkEffectData {
    Engine::Vector3 position = {0, 0, 0};
    int score = 0;
    Engine::Handle<TileView> tile;   // may be null
};

// Animates tiles that leave the board or return to it. For each match, create a copy of the template and start one of its
// effects. The copy destroys itself after the effect, or when the board is cleared:
//
//     MatchEffect& effect = SceneObject::Instantiate(matchEffectTemplate);
//     effect.ShowMatch({.gameController = this, .tileA = a, .tileB = b, .score = 40}, true);
class MatchEffect : public Engine::Component {
    using CommandEnumerator = CommandLibrary::CommandEnumerator;
    template <class T> using Handle = Engine::Handle<T>;
    using Vector3 = Engine::Vector3;

public:
    void ShowMatch(const MatchEffectData& data, bool canBeUndone);   // the tiles only fly to the undo button if canBeUndone is true
    void ShowDartHit(const MatchEffectData& data);
    void ShowBonusScore(const MatchEffectData& data);                // for tiles that are left after a win
    void ShowScoreAndWatermark(const ScoreAndWatermarkEffectData& data);   // for tiles that leave without a match

    // Changes the duration of the effect: 1 is the usual duration, 0 the shortest. A storm uses this to make its matches
    // faster and faster.
    void SetDurationFactor(float factor) { durationFactor = factor; }
    void SetLastEffect(bool isLast) { isLastEffect = isLast; }

    // Seconds until the next match may begin. Can also be called on the template.
    float GetMatchEffectDuration() const { return GetDuration(durationFactor); }
    float GetDuration(float factor) const;
    float GetMatchEffectUndoDuration() const;   // seconds until the tiles reach the undo button

    void UpdateTileWatermarkSkin();   // call this on the template, at the start of a level

    void Describe(Engine::Fields& fields) override;

private:
    // The path of a tile: outwards, then to the other tile, and perhaps to the undo button.
    struct Flight {
        Handle<TileView> tile;
        Vector3 placeOnBoard;   // relative to the board
        Vector3 outside, besideOtherTile;
        Vector3 onUndoButton = {0, 0, 0};
        float rotationOnUndoButton = 0;   // in degrees
    };

    void Show(CommandEnumerator effect, int points, int combo = 1);
    void Vanish();

    CommandEnumerator AnimateMatch(MatchEffectData data, bool canBeUndone);
    CommandEnumerator AnimateUndo(MatchEffectData data);
    CommandEnumerator AnimateDartHit(MatchEffectData data);
    CommandEnumerator AnimateBonusScore(MatchEffectData data);
    CommandEnumerator AnimateScoreAndWatermark(ScoreAndWatermarkEffectData data);

    std::pair<Flight, Flight> PrepareFlights(const MatchEffectData& data) const;
    std::pair<Flight, Flight> PlanFlights(const MatchEffectData& data) const;
    // These functions animate one of the two tiles. Call them for both tiles at the same time.
    CommandEnumerator MeetAnimation(Flight flight);
    CommandEnumerator MeetAndVanish(Flight flight);
    CommandEnumerator MeetAndVanishInStorm(Flight flight, Vector3 middle);
    CommandEnumerator MeetAndFlyToUndoButton(Flight flight);
    CommandEnumerator ReturnFromUndoButton(Flight flight);

    CommandEnumerator ShowScoreOfMatch(Vector3 middle);
    CommandEnumerator ShowScoreAbove(Vector3 position);
    CommandEnumerator RaiseScore(float height, CommandLibrary::CommandEase ease);
    CommandEnumerator CollectFireflies(Handle<TileView> tileA, Handle<TileView> tileB = nullptr);
    CommandEnumerator CollectFirefly(Handle<TileView> tile, Handle<WatermarkTileView> flying);

    // --- Set in the template
    float moveTogetherDuration = 0, moveApartDuration = 0, waitDuration = 0;   // in seconds
    float moveTogetherDurationMin = 0, moveApartDurationMin = 0, waitDurationMin = 0;
    float durationAtFactorZero = 0, minDuration = 0;   // of the whole effect; see GetDuration()
    Handle<Engine::SceneObject> score;
    std::vector<Engine::Color> comboColors;              // colours of the score; the first one is for x1
    std::vector<Handle<WatermarkTileView>> fireflies;    // that rise from tile A and tile B
    Handle<Engine::SceneObject> stormPartical, stormParticalBig;

    float durationFactor = 1;
    bool isLastEffect = false;
};

}  // namespace Corvex::Zuzivaz
