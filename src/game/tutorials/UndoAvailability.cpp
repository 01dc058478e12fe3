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

// Decides whether the level has an undo button, and whether the button is locked. A tutorial in an early level introduces undo.
UndoAvailability::UndoStatus UndoAvailability::GetUndoButtonStatus(const Zuzivaz::LevelData& levelData) {
    const auto* tutorials = FTUEManager::GetInstance();
    const bool isAfterTutorial = tutorials->IsAfterLevelOf<UndoFTUE>(levelData.worldLevelIndex);
    const bool isTileSetLevel = levelData.levelContext == typeid(Zuzivaz::TileSetLevelContext);
    const bool isFestivalLevel = levelData.levelContext == typeid(Zuzivaz::EOCLevelContext);

    if (tutorials->IsLevelOf<UndoFTUE>(levelData.worldLevelIndex)) return UndoStatus::Available;
    if (tutorials->HasPlayedFTUE<UndoFTUE>() && isAfterTutorial) return UndoStatus::Available;

    // In older versions of the game, there was no undo. The highlight booster had this button's place below the board.
    const bool hasStartedWithOldVersion = IsExistingUserForUndo();
    if (!hasStartedWithOldVersion) {
        return isAfterTutorial && !isTileSetLevel ? UndoStatus::Available : UndoStatus::AvailableButLocked;
    }
    if (isTileSetLevel) return UndoStatus::NotAvailable;   // the highlight keeps its place
    if (!isAfterTutorial && !isFestivalLevel) return UndoStatus::AvailableButLocked;
    // These players get undo when a tutorial explains it, or explains that the highlight is now chosen before a level.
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
