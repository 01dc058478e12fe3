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
struct ContinuePUData;

enum class LevelCompletedResultState { Won, Lost, Cancelled };

// Ends the level when the player has won, lost or quit. Players who have lost can get an offer to continue. A win is recorded and
// saved at once. So the player keeps it even if they close the game while the last tiles are still flying.
class LevelEnd : public Engine::Object {
public:
    explicit LevelEnd(GameController& controller) : controller(controller) {}

    void CheckGameState();
    void Win();
    void RunOutOfMoves();
    void RunOutOfTime();
    bool IsWon() const { return isWinShown; }
    void PrepareOffers();   // loads the offers for players who run out of moves

    // --- Choices in popups
    void OnContinueAccepted(SpecialType continueType);
    void OnContinueDeclined();
    void ShowLevelQuitWarning(bool closesGame = false);   // `closesGame`: "yes" doesn't lead to the map, but closes the game
    void QuitLevel();

private:
    Engine::Routine CheckAfterMoves();
    void ContinueOrEndLevel();
    void RecordWin();
    void ShowScoresOfTilesLeft(TileList tilesLeft);
    Engine::Routine CelebrateWin();
    void OpenWinPopup();
    void Lose(std::string reasonTextId);
    Engine::Routine ShowLoss(std::string reasonTextId);
    SpecialType ChooseContinueType() const;
    void OfferContinue();
    ContinuePUData DescribeLevelForOffer() const;
    void LoseLevel(LevelCompletedResultState lostState);
    void OpenFailPopup();
    void CountRetry();
    void TrackLevelEnded(LevelCompletedResultState state, const ProgressStruct* levelProgress);

    Engine::Handle<GameController> controller;
    std::optional<WinPuData> win;   // empty until the win is recorded
    bool isWinShown = false;       // true as soon as the celebration was requested
    bool isLostOrQuit = false;     // false again if the player continues the level
    CommandLibrary::Token inputBlock;    // held after the last move; released if the player continues
    CommandLibrary::Token fastForward;   // lets a tap fast-forward the animations between the last match and the celebration
    int continueUsedCounts = 0, continueShownCounts = 0;
    std::shared_ptr<OutOfMovesOffers> offers = std::make_shared<OutOfMovesOffers>();
    LosingContent losingContent;   // what the player loses by giving up; updated before a popup shows it
};

}  // namespace Corvex::Zuzivaz
