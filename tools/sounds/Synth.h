#pragma once

#include <array>
#include <vector>

#include "Recipe.h"

constexpr int sampleRate = 48000;

using Frame = std::array<float, 2>;   // left and right
using Samples = std::vector<Frame>;

// Plays a recipe with the reverb of a small wooden room. In a loop, notes that still ring at the end continue at the
// beginning.
Samples Play(const Recipe& recipe);
