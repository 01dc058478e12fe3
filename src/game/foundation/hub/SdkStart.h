#pragma once

#include <string>

namespace Corvex {

// Starts the core of the maker's SDKs and their logging. They are still to come: until then this does nothing.
void StartSdk();

// Levels for categories of the SDKs' log that have none yet, as the configuration gives them: {"Vantor.AuthSdk": 2}.
void AddSdkLogLevels(const std::string& data);

}  // namespace Corvex
