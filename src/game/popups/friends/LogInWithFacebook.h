#pragma once

#include <functional>

namespace Corvex {

// Tells the player if Facebook can't be reached.
void LogInWithFacebook(std::function<void()> onLoggedIn = [] {});

}  // namespace Corvex
