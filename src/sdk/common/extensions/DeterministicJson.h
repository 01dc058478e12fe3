#pragma once

#include <string>

#include "engine/core/Json.h"

namespace Vantor::CommonSdk {

// Equal documents give equal texts and digests, however their members stand.
std::string ToDeterministicText(const Engine::Json& json);
std::string ToDeterministicMd5(const Engine::Json& json);   // broken numbers don't count

}  // namespace Vantor::CommonSdk
