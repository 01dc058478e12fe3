#pragma once

#include "Synth.h"

// Prepares a clip for the game: gives it the right loudness, avoids clicks at both ends, and removes silence.
void Finish(const Recipe& recipe, Samples& samples);
