#include "game/tutorials/UndoAvailability.h"

#include "game/board/content/LevelContext.h"
#include "game/board/content/LevelData.h"
#include "game/tutorials/FTUEManager.h"

namespace Corvex {

class HighlightBoostFTUE;
class HighlightPrelevelBoostFTUE;
class UndoFTUE;

namespace {

// With the undo button below the board, players can take back a move. Older versions of the game had a flashlight button there
// instead. Some players still know it. Decides which button they see. `NotAvailable` means that they keep the flashlight.
UndoAvailability::UndoStatus GetStatusForOldPlayer(const Zuzivaz::LevelData& level, bool isAfterUndoTutorial) {
    using enum UndoAvailability::UndoStatus;
    const bool isTileSetLevel = level.levelContext == typeid(Zuzivaz::TileSetLevelContext);   // belongs to an event
    if (isTileSetLevel) return NotAvailable;
    if (!isAfterUndoTutorial) return AvailableButLocked;   // the tutorial will unlock the button

    // Undo only replaces the flashlight when the player knows about that. There are two tutorials: one explains undo, and the other
    // one says that players now choose the flashlight before a level.
    const auto* tutorials = FTUEManager::GetInstance();
    const bool hasFlashlightMoved =
        tutorials->IsRunningFTUE<HighlightPrelevelBoostFTUE>() || tutorials->HasPlayedFTUE<HighlightPrelevelBoostFTUE>();
    const bool isLearningUndo = tutorials->IsRunningFTUE<UndoFTUE>();
    return isLearningUndo || hasFlashlightMoved ? Available : NotAvailable;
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

// With the undo button, players can take back a move. One of the first levels has a tutorial that explains and unlocks it. Decides
// whether a level has this button, and whether it is still locked.
UndoAvailability::UndoStatus UndoAvailability::GetUndoButtonStatus(const Zuzivaz::LevelData& levelData) {
    const auto* tutorials = FTUEManager::GetInstance();
    const bool isLevelOfTutorial = tutorials->IsLevelOf<UndoFTUE>(levelData.worldLevelIndex);
    if (isLevelOfTutorial) return UndoStatus::Available;
    // The levels of the Lantern Festival come after those of all cities, although their index is lower.
    const bool isFestivalLevel = levelData.levelContext == typeid(Zuzivaz::EOCLevelContext);
    const bool isAfterTutorial = isFestivalLevel || tutorials->IsAfterLevelOf<UndoFTUE>(levelData.worldLevelIndex);
    if (isAfterTutorial && tutorials->HasPlayedFTUE<UndoFTUE>()) return UndoStatus::Available;

    // Older versions of the game had no undo, so their players may not know it, however far they are.
    if (IsExistingUserForUndo()) return GetStatusForOldPlayer(levelData, isAfterTutorial);
    if (!isAfterTutorial) return UndoStatus::AvailableButLocked;
    // The player is past the level with the tutorial, but hasn't finished the tutorial, for example because they closed the game.
    // Then undo works anyway, except in the levels of tile set events.
    const bool isTileSetLevel = levelData.levelContext == typeid(Zuzivaz::TileSetLevelContext);
    return isTileSetLevel ? UndoStatus::AvailableButLocked : UndoStatus::Available;
}

bool UndoAvailability::IsUndoAvailableOrLocked(const Zuzivaz::LevelData& levelData) {
    return GetUndoButtonStatus(levelData) != UndoStatus::NotAvailable;
}

bool UndoAvailability::IsUndoAvailable(const Zuzivaz::LevelData& levelData) {
    return GetUndoButtonStatus(levelData) == UndoStatus::Available;
}

}  // namespace Corvex
