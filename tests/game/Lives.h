#pragma once

#include <csignal>
#include <filesystem>
#include <functional>

#include "engine/core/Clock.h"

// Helpers for tests that kill the game. Each run of the game is a child process, and loads what earlier runs have saved.
namespace Corvex {

// Returns the result of `life`, or minus the signal that killed the child process.
int RunInChildProcess(const std::function<int()>& life);

// Runs `life` in a child process. It must end with raise(SIGKILL), as if the player's device had killed the game. Returns false if
// it ended in any other way.
bool RunUntilKilled(const std::function<void()>& life);

void StartGame(Engine::UtcTime now);   // waits until the backend's configuration has arrived

// Destroys the game, and waits for saves that have already begun. Changes of the last 0.6 seconds may get lost. To keep them, call
// UserDataBehaviour::SaveNow() first.
void EndGame();

// A copy of the player's current state, and of everything that the simulated services have saved.
class SavedGame {
public:
    SavedGame();
    ~SavedGame();

    void Restore() const;   // call between EndGame() and the next start

private:
    const std::filesystem::path copy;
};

}  // namespace Corvex
