#pragma once

#include <string>

namespace Corvex {

// Starts the core of the maker's SDKs, and their logging: errors reach the console and the maker's log service, with where in
// the game they happened. Whatever fails in there is logged, and the game goes on.
void StartSdk();

// The player has gone: the next start begins without all that they know of him, whatever they write until then.
void ForgetPlayerInSdk();

// Levels for categories of the SDKs' log that have none yet, as the configuration gives them: {"Vantor.AuthSdk": 2}.
void AddSdkLogLevels(const std::string& data);

}  // namespace Corvex
