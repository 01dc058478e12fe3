#pragma once

#include <optional>
#include <string>

#include "engine/scene/Routine.h"
#include "game/board/model/TileModel.h"
#include "game/foundation/commands/Holders.h"
#include "game/play/controller/OutOfMovesOffers.h"
#include "game/play/popups/LosingContent.h"
#include "game/play/popups/PopupWinCeremony.h"

namespace Corvex {
struct ProgressStruct;
}

namespace Corvex::Zuzivaz {

class GameController;

enum class LevelCompletedResultState { Won, Lost, Cancelled };

// Finds out after each move whether the level is over, and ends it: with a win and all that it brings, with an offer to
// go on, or because the player leaves. The board has decided; this plays it and writes it down.
//
// A win is written down and saved at once: who closes the game while the last tiles still fly has won all the same.
class LevelEnd : public Engine::Object {
public:
    explicit LevelEnd(GameController& controller) : controller(controller) {}

    void CheckGameState();
    void Win();
    void RunOutOfMoves();
    void RunOutOfTime();
    bool IsWon() const { return winQueueTriggered; }
    void PrepareOffers();   // for who will run out of moves

    // Answers to the popups
    void OnContinueAccepted(SpecialType continueType);
    void OnContinueDeclined();
    void ShowLevelQuitWarning();
    void QuitLevel();

private:
    Engine::Routine UpdateGameStateAfterQueue();
    void UpdateGameStateResult();
    void RecordWin();
    void PlayGetScoreForLeftTiles(TileList tilesLeftOnWin);
    Engine::Routine LevelWon();
    void Lose(std::string message);
    Engine::Routine ShowLostSequence(std::string message);
    SpecialType ChooseContinueType() const;
    void OfferContinue();
    void LevelLost(LevelCompletedResultState lostState);
    void CountRetry();
    void TrackLevelEnded(LevelCompletedResultState state, const ProgressStruct* levelProgress);

    Engine::Handle<GameController> controller;
    std::optional<WinPuData> win;   // as it was written down
    bool winQueueTriggered = false;
    bool lostTriggered = false;
    CommandLibrary::Token end;     // no tile takes a tap, unless he goes on
    CommandLibrary::Token haste;   // until his win is celebrated
    int continueUsedCounts = 0, continueShownCounts = 0;
    std::shared_ptr<OutOfMovesOffers> offers = std::make_shared<OutOfMovesOffers>();
    LosingContent losingContent;   // as the player was last told
};

}  // namespace Corvex::Zuzivaz
