#pragma once

#include <array>
#include <vector>

#include "Recipe.h"

constexpr int sampleRate = 48000;

using Frame = std::array<float, 2>;   // left and right
using Samples = std::vector<Frame>;

// Plays a recipe in a small wooden room. A loop begins with what still rings from its end.
Samples Play(const Recipe& recipe);
