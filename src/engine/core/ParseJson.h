#pragma once

#include <string_view>

#include "engine/core/Json.h"

namespace Engine {

// For texts from outside. What is nested without end is refused: it would use up the stack of whoever walks through it. An object
// may have any number of members.
Json ParseJson(std::string_view text);

}  // namespace Engine
