#pragma once

#include <csignal>
#include <filesystem>
#include <functional>

#include "engine/core/Clock.h"

// For players whose game is killed: each life is a process of its own, and finds what those before it have saved.
namespace Corvex {

int RunApart(const std::function<int()>& life);          // what that returns; or the signal that ended it, below zero
bool LivesThrough(const std::function<void()>& life);    // until it kills itself

void StartGame(Engine::UtcTime now);   // as far as the backend's configuration
void EndGame();                        // all of it is on the disk then

// What is saved now, on the phone and by the services that stand in for the world outside.
class SavedGame {
public:
    SavedGame();
    ~SavedGame();

    void Restore() const;   // once the game has ended

private:
    const std::filesystem::path copy;
};

}  // namespace Corvex
