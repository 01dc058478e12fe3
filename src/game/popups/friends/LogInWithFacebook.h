#pragma once

#include <functional>

namespace Corvex {

// Logs in to Facebook. Shows an error message if Facebook can't be reached.
void LogInWithFacebook(std::function<void()> onLoggedIn = [] {});

}  // namespace Corvex
