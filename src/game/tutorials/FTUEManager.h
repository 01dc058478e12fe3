#pragma once

#include "engine/core/Event.h"

namespace Corvex {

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

    void StepFTUE(FTUEGameState state) {}
    bool IsRunning() const { return false; }
    template <class FTUE> bool IsRunningFTUE() const { return false; }
    template <class FTUE> bool HasPlayedFTUE() const { return false; }

    bool GetMapScrollBlocked() const { return false; }
    static bool GetBackButtonBlocked() { return false; }
};

}  // namespace Corvex
