#pragma once

#include <csignal>
#include <functional>

#include "engine/core/Clock.h"

// For players whose game is killed: each life is a process of its own, and finds what those before it have saved.
namespace Corvex {

int RunApart(const std::function<int()>& life);          // what that returns; or the signal that ended it, below zero
bool LivesThrough(const std::function<void()>& life);    // until it kills itself

void StartGame(Engine::UtcTime now);   // as far as the backend's configuration

}  // namespace Corvex
