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

bool UndoAvailability::IsExistingUserForUndo() {
    return FTUEManager::GetInstance()->HasPlayedFTUE<HighlightBoostFTUE>();
}

// Undo has replaced the highlight booster in the bar below the board. Players who learned the highlight in an older version keep
// it until a tutorial has introduced undo.
UndoAvailability::UndoStatus UndoAvailability::GetUndoButtonStatus(const Zuzivaz::LevelData& levelData) {
    const auto* tutorials = FTUEManager::GetInstance();
    const bool isBehind = tutorials->IsOverFTUELevel<UndoFTUE>(levelData.worldLevelIndex);
    const bool isTileSetLevel = levelData.levelContext == typeid(Zuzivaz::TileSetLevelContext);
    const bool isEOCLevel = levelData.levelContext == typeid(Zuzivaz::EOCLevelContext);

    if (tutorials->HasLevelBoundFTUE<UndoFTUE>(levelData.worldLevelIndex)) return UndoStatus::Available;
    if (tutorials->HasPlayedFTUE<UndoFTUE>() && isBehind) return UndoStatus::Available;

    if (!IsExistingUserForUndo()) {
        return isBehind && !isTileSetLevel ? UndoStatus::Available : UndoStatus::AvailableButLocked;
    }
    if (isTileSetLevel) return UndoStatus::NotAvailable;
    if (!isBehind && !isEOCLevel) return UndoStatus::AvailableButLocked;
    const bool isLearning =
        tutorials->IsRunningFTUE<UndoFTUE>() || tutorials->IsRunningFTUE<HighlightPrelevelBoostFTUE>();
    return isLearning || tutorials->HasPlayedFTUE<HighlightPrelevelBoostFTUE>() ? UndoStatus::Available
                                                                                : UndoStatus::NotAvailable;
}

bool UndoAvailability::IsUndoAvailableOrLocked(const Zuzivaz::LevelData& levelData) {
    return GetUndoButtonStatus(levelData) != UndoStatus::NotAvailable;
}

bool UndoAvailability::IsUndoAvailable(const Zuzivaz::LevelData& levelData) {
    return GetUndoButtonStatus(levelData) == UndoStatus::Available;
}

}  // namespace Corvex
