#pragma once

#include <optional>

#include "engine/core/Object.h"
#include "game/board/model/MoveResults.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex {
struct LowPossibleMatchIndicator;
}

namespace Corvex::Zuzivaz {

class GameController;
class TileView;
struct MatchEffectData;

// Shows what came of a move. The model has changed already; here its results become calls of the tiles' views and of
// the interface, and commands in the controller's queue for all that must happen one after another.
class MovePlayback : public Engine::Object {
public:
    explicit MovePlayback(GameController& controller) : controller(controller) {}

    void PlayTileResult(const TapResult& result);
    void PlayUpdateBoardResult(const UpdateBoardResult& result);

    // Matches by the player's own taps can be taken back. Those of a storm come faster and faster: the multiplier is
    // that of the usual time.
    struct BySpecial {
        SpecialType specialType = SpecialType::None;
        std::optional<float> multiplier = {};
        bool isLast = false;
    };
    void PlayMatchResult(const MatchResultRef& result, const std::optional<BySpecial>& bySpecial = {});
    void PlayMatchResultDart(const MatchResultRef& result);

    void UpdateAllViews();   // after tiles have come back
    void AddScore(int amount);
    void ReduceScore(int amount);   // as it is shown: the model keeps its own
    void PlayUpdateComboCounter(const ComboCounterResult& result, bool includeSound);
    void PlayUpdatePossibleMatch();
    void FreezeLowPossibleMatchIndication(bool freeze);

private:
    void PlayResult(const DeselectTileResult& result);
    void PlayResult(const SelectTileResult& result);
    void PlayResult(const SpecialTileResult& result);
    void PlayResult(const MatchTileResult& result);

    // What a board does by itself once tiles are free
    void PlayFreeTeddyResult(const FreeTeddyResult& result, bool isFirstTeddy);
    void PlayFreeDartedResult(const FreeDartResult& result);
    void PlayOpenTrunkResult(const TrunkResult& result);
    void PlayPackLuggageResult(const PackedLuggageResult& result, bool isFirstLuggage);
    void PlayCloseTrunkResult(const TrunkResult& result);
    void PlayLeaving(TileView& tile, CommandLibrary::CommandRoutine effect, int score);
    CommandLibrary::CommandEnumerator PlayFreedSingleTileScore(Engine::Handle<TileView> tile, int score);

    void UpdateViewResult(const TileModel& tileModel, bool animate);
    void CountMatch(const MatchResult& result);
    void StepMatchTutorial(const MatchResult& result);
    bool CanHighLight(const LowPossibleMatchIndicator& data, int possibleMatchCount) const;

    Engine::Handle<GameController> controller;
};

}  // namespace Corvex::Zuzivaz
