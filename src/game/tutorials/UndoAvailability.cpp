#include "game/tutorials/UndoAvailability.h"

#include "game/board/content/LevelContext.h"
#include "game/board/content/LevelData.h"
#include "game/tutorials/FTUEManager.h"

namespace Corvex {

class HighlightBoostFTUE;
class HighlightPrelevelBoostFTUE;
class UndoFTUE;

namespace {

// Older versions of the game had no undo. The flashlight ("highlight" in the code) had its place below the board. Players who know
// the flashlight from there get undo when a tutorial explains undo, or explains that the flashlight is now chosen before a level.
UndoAvailability::UndoStatus GetStatusForOldPlayer(const Zuzivaz::LevelData& level, bool isAfterUndoTutorial) {
    using enum UndoAvailability::UndoStatus;
    const bool isTileSetLevel = level.levelContext == typeid(Zuzivaz::TileSetLevelContext);
    if (isTileSetLevel) return NotAvailable;
    const bool isFestivalLevel = level.levelContext == typeid(Zuzivaz::EOCLevelContext);   // comes after all cities
    if (!isAfterUndoTutorial && !isFestivalLevel) return AvailableButLocked;   // the tutorial comes later

    const auto* tutorials = FTUEManager::GetInstance();
    const bool isUndoExplained = tutorials->IsRunningFTUE<UndoFTUE>() || tutorials->IsRunningFTUE<HighlightPrelevelBoostFTUE>() ||
                                 tutorials->HasPlayedFTUE<HighlightPrelevelBoostFTUE>();
    // Without undo, the flashlight keeps its place below the board.
    return isUndoExplained ? Available : NotAvailable;
}

}  // namespace

bool UndoAvailability::IsUndoUnlocked() {
    const auto* tutorials = FTUEManager::GetInstance();
    return tutorials->HasPlayedFTUE<UndoFTUE>() || tutorials->HasPlayedFTUE<HighlightPrelevelBoostFTUE>();
}

// Players who know the highlight in the bar below the board have started with an older version, which had no undo.
bool UndoAvailability::IsExistingUserForUndo() {
    return FTUEManager::GetInstance()->HasPlayedFTUE<HighlightBoostFTUE>();
}

// Decides whether the level has an undo button, and whether the button is locked. Undo is unlocked by a tutorial in an early level.
UndoAvailability::UndoStatus UndoAvailability::GetUndoButtonStatus(const Zuzivaz::LevelData& levelData) {
    const auto* tutorials = FTUEManager::GetInstance();
    if (tutorials->IsLevelOf<UndoFTUE>(levelData.worldLevelIndex)) return UndoStatus::Available;
    const bool isAfterTutorial = tutorials->IsAfterLevelOf<UndoFTUE>(levelData.worldLevelIndex);
    if (isAfterTutorial && tutorials->HasPlayedFTUE<UndoFTUE>()) return UndoStatus::Available;

    if (IsExistingUserForUndo()) return GetStatusForOldPlayer(levelData, isAfterTutorial);
    // If the player has missed the tutorial, they get undo without it in all later levels. Only tile set levels keep it locked,
    // until the player has learned it in another level.
    const bool isTileSetLevel = levelData.levelContext == typeid(Zuzivaz::TileSetLevelContext);
    return isAfterTutorial && !isTileSetLevel ? UndoStatus::Available : UndoStatus::AvailableButLocked;
}

bool UndoAvailability::IsUndoAvailableOrLocked(const Zuzivaz::LevelData& levelData) {
    return GetUndoButtonStatus(levelData) != UndoStatus::NotAvailable;
}

bool UndoAvailability::IsUndoAvailable(const Zuzivaz::LevelData& levelData) {
    return GetUndoButtonStatus(levelData) == UndoStatus::Available;
}

}  // namespace Corvex
