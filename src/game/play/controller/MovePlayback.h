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

// Shows the result of a move. The model has already changed at this point. This class updates the tiles on the screen and
// the interface. Effects that must be shown one after another are added to the controller's command queue.
class MovePlayback : public Engine::Object {
public:
    explicit MovePlayback(GameController& controller) : controller(controller) {}

    void PlayTileResult(const TapResult& result);
    void PlayUpdateBoardResult(const UpdateBoardResult& result);

    // Describes a match that was made by a bomb or a storm. The player can't undo such matches. `durationFactor` shortens the
    // match effect: 1 is the usual duration, 0 the shortest. A storm uses it to make its matches faster and faster.
    struct BySpecial {
        SpecialType specialType = SpecialType::None;
        std::optional<float> durationFactor = {};
        bool isLast = false;
    };
    void PlayMatchResult(const MatchResultRef& result, const std::optional<BySpecial>& bySpecial = {});
    void PlayMatchResultDart(const MatchResultRef& result);

    void UpdateAllViews();   // call this after tiles have returned to the board
    // These functions change the displayed score, and the progress of daily tasks. The model has its own score.
    void AddDisplayedScore(int amount);
    void ReduceDisplayedScore(int amount);   // for undo
    void PlayUpdateComboCounter(const ComboCounterResult& result, bool includeSound);
    // Shows how many matches are possible. If there are only a few, the interface starts to warn the player with animations.
    void UpdatePossibleMatches();
    void FreezeLowMatchWarning(bool freeze);   // stops or resumes these animations

private:
    void PlayResult(const DeselectTileResult& result);
    void PlayResult(const SelectTileResult& result);
    void PlayResult(const SpecialTileResult& result);
    void PlayResult(const MatchTileResult& result);

    // Show the side effects of a move, for example a teddy that has become free and leaves the board.
    void PlayFreeTeddyResult(const FreeTeddyResult& result);
    void PlayFreeDartedResult(const FreeDartResult& result);
    void PlayOpenTrunkResult(const TrunkResult& result);
    void PlayPackLuggageResult(const PackedLuggageResult& result);
    void PlayCloseTrunkResult(const TrunkResult& result);
    void ShowTileLeaving(TileView& tile, CommandLibrary::CommandRoutine effect, int score);
    CommandLibrary::CommandEnumerator ShowScoreOfLeavingTile(Engine::Handle<TileView> tile, int score);

    void ShowBlockedState(const TileModel& tileModel, bool animate);
    void AddCallbacks(MatchEffectData& data, const MatchResultRef& result, bool isByPlayer);
    void ShowMatchEffect(MatchEffectData data, const std::optional<BySpecial>& bySpecial);
    void CountMatch(const MatchResult& result);
    void StepMatchTutorial(const MatchResult& result);
    bool AreMatchesLow(const LowPossibleMatchIndicator& limits, int possibleMatchCount) const;

    Engine::Handle<GameController> controller;
};

}  // namespace Corvex::Zuzivaz
