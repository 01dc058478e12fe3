#pragma once

namespace Corvex {

namespace Zuzivaz {
class LevelData;
}

// Whether undo can be used in a level. That also depends on which tutorials the player has played.
class UndoAvailability {
public:
    enum class UndoStatus { NotAvailable, Available, AvailableButLocked };

    static bool CanStartUndoFTUE() { return true; }
    static bool IsUndoUnlocked();
    static bool IsExistingUserForUndo();
    static UndoStatus GetUndoButtonStatus(const Zuzivaz::LevelData& levelData);
    static bool IsUndoAvailableOrLocked(const Zuzivaz::LevelData& levelData);
    static bool IsUndoAvailable(const Zuzivaz::LevelData& levelData);
};

}  // namespace Corvex
