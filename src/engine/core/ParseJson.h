#pragma once

#include <string_view>

#include "engine/core/Json.h"

namespace Engine {

// Parses JSON from an untrusted source, such as the network. Throws a JsonError if the text is invalid, or nested so
// deeply that recursive functions might overflow the stack.
Json ParseJson(std::string_view text);

}  // namespace Engine
