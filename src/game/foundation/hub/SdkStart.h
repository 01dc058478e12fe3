#pragma once

#include <string>

namespace Corvex {

// Starts the core and the logging of the SDKs in src/sdk. Errors are written to the console and sent to a log service, together
// with the state of the game. If the SDKs fail to start, the error is logged and the game continues.
void StartSdk();

// Makes the next start of the game delete all data that the SDKs have stored about the player. Until then, the SDKs may
// still write data.
void ForgetPlayerInSdk();

// Sets the log levels of SDK categories, from JSON such as {"Vantor.AuthSdk": 2}. Categories that already have a level keep it.
void AddSdkLogLevels(const std::string& data);

}  // namespace Corvex
