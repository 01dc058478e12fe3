#include "game/tutorials/UndoAvailability.h"

#include "game/board/content/LevelContext.h"
#include "game/board/content/LevelData.h"
#include "game/tutorials/FTUEManager.h"

namespace Corvex {

class HighlightBoostFTUE;
class HighlightPrelevelBoostFTUE;
class UndoFTUE;

bool UndoAvailability::IsUndoUnlocked() {
    const auto* tutorials = FTUEManager::GetInstance();
    return tutorials->HasPlayedFTUE<UndoFTUE>() || tutorials->HasPlayedFTUE<HighlightPrelevelBoostFTUE>();
}

// Players who know the highlight in the bar below the board have started with an older version, which had no undo.
bool UndoAvailability::IsExistingUserForUndo() {
    return FTUEManager::GetInstance()->HasPlayedFTUE<HighlightBoostFTUE>();
}

// Decides whether the level has an undo button, and whether the button is locked. A tutorial (FTUE) in an early level unlocks undo.
// All players see a locked button in the cities' levels before that one.
//
// In older versions, the highlight booster had this button's place in the bar below the board. In all other levels, players who
// know it from there keep it until a tutorial has introduced undo, or has moved the highlight to the boosters before a level.
UndoAvailability::UndoStatus UndoAvailability::GetUndoButtonStatus(const Zuzivaz::LevelData& levelData) {
    const auto* tutorials = FTUEManager::GetInstance();
    const bool isAfterTutorial = tutorials->IsAfterLevelOf<UndoFTUE>(levelData.worldLevelIndex);
    const bool isTileSetLevel = levelData.levelContext == typeid(Zuzivaz::TileSetLevelContext);
    const bool isFestivalLevel = levelData.levelContext == typeid(Zuzivaz::EOCLevelContext);

    if (tutorials->IsLevelOf<UndoFTUE>(levelData.worldLevelIndex)) return UndoStatus::Available;
    if (tutorials->HasPlayedFTUE<UndoFTUE>() && isAfterTutorial) return UndoStatus::Available;

    const bool hasKnownHighlight = IsExistingUserForUndo();   // from an older version
    if (!hasKnownHighlight) {
        return isAfterTutorial && !isTileSetLevel ? UndoStatus::Available : UndoStatus::AvailableButLocked;
    }
    if (isTileSetLevel) return UndoStatus::NotAvailable;
    if (!isAfterTutorial && !isFestivalLevel) return UndoStatus::AvailableButLocked;
    const bool hasHighlightMoved = tutorials->HasPlayedFTUE<HighlightPrelevelBoostFTUE>();
    const bool isLearning =
        tutorials->IsRunningFTUE<UndoFTUE>() || tutorials->IsRunningFTUE<HighlightPrelevelBoostFTUE>();
    return isLearning || hasHighlightMoved ? UndoStatus::Available : UndoStatus::NotAvailable;
}

bool UndoAvailability::IsUndoAvailableOrLocked(const Zuzivaz::LevelData& levelData) {
    return GetUndoButtonStatus(levelData) != UndoStatus::NotAvailable;
}

bool UndoAvailability::IsUndoAvailable(const Zuzivaz::LevelData& levelData) {
    return GetUndoButtonStatus(levelData) == UndoStatus::Available;
}

}  // namespace Corvex
