#pragma once

#include <string_view>

#include "engine/core/Json.h"

namespace Engine {

// For texts from outside. Lists nested without end would use up the stack of whoever walks through them.
constexpr int mostNested = 200;
Json ParseJson(std::string_view text, int most = mostNested);

}  // namespace Engine
