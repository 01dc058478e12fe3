#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "engine/core/Event.h"
#include "engine/scene/Transform.h"
#include "game/board/model/MoveResults.h"
#include "game/words/GoodType.h"
#include "game/words/WorldLevelIndex.h"

namespace Corvex {

struct UndoFTUE;

// What the game tells the running tutorial.
enum class FTUEGameState {
    None, Match, MisMatch, PowerUpUsed, Quit, LevelStart, EnterLevel, Won, ReleasedTeddy, GoldMatch, BombTile, HintTile,
    Interaction, Selection, ComboSpecial, TileSetSelected
};

// Runs the tutorials. They are still to come: none runs, and none was played.
class FTUEManager {
public:
    static FTUEManager* GetInstance() {
        static FTUEManager instance;
        return &instance;
    }

    Engine::Event<> onFTUEStart;

    void StepFTUE(FTUEGameState state, Engine::Handle<Engine::Transform> comboDropletTarget = nullptr) {}
    std::optional<Zuzivaz::SpecialResult> GetCurrentSpecialFtueResult() const { return {}; }   // that it wants to be played
    bool AllowTileClick(Zuzivaz::TilePosition position) const { return true; }
    bool GetBlockDeselectTiles() const { return false; }
    bool IsRunning() const { return false; }
    std::string GetCurrentFTUEName() const { return "None"; }   // or its class
    template <class FTUE>   // which is filled before it runs; false: it can't start now
    bool TryStartFTUE(std::function<void(FTUE&)> initializer, const std::string& subtype = {}) { return false; }
    template <class FTUE> bool CanStartFTUE() const { return false; }   // there is one, and it wasn't played
    template <class FTUE> bool IsRunningFTUE() const { return false; }
    template <class FTUE> bool HasPlayedFTUE() const { return false; }
    template <class FTUE> bool HasLevelBoundFTUE(WorldLevelIndex level) const { return false; }
    bool HasAnyLevelBoundFTUE(WorldLevelIndex level) const { return false; }
    std::map<WorldLevelIndex, std::vector<std::string>> GetFtueDict() const { return {}; }   // by the names of their classes
    template <class FTUE> bool IsOverFTUELevel(WorldLevelIndex level) const { return true; }
    WorldLevelIndex GetGoodFtueIndex(GoodType type) const;   // where a good is introduced
    std::map<GoodType, int> GetFirstStock(WorldLevelIndex level) const;   // of what it introduces, until a tutorial hands that out

    // Calls the first at once if a tutorial blocks the power-ups (true: with a lock on them), and the second when it ends.
    void HandlePowerupBlocking(std::function<void(bool)> blockAction, std::function<void()> unblockAction) {}

    bool GetMapScrollBlocked() const { return false; }
    static bool GetBackButtonBlocked() { return false; }
};

// No tutorial stands in for its level yet: undo is there from that level on.
template <>
inline bool FTUEManager::IsOverFTUELevel<UndoFTUE>(WorldLevelIndex level) const {
    return level >= GetGoodFtueIndex(GoodType::PowerUpUndo);
}

}  // namespace Corvex
