#pragma once

#include "Synth.h"

// Makes a clip ready to be heard beside all others: as loud as they are to the ear, without a step at either end, and
// no longer than it can be heard.
void Finish(const Recipe& recipe, Samples& samples);
