#pragma once

#include <string>

#include "engine/core/Json.h"

namespace Vantor::CommonSdk {

// Equal documents have the same text and the same digest, even if their members are in a different order.
std::string ToDeterministicText(const Engine::Json& json);
std::string ToDeterministicMd5(const Engine::Json& json);   // ignores floating-point numbers

}  // namespace Vantor::CommonSdk
