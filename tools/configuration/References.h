#pragma once

#include "engine/core/AuthoredJson.h"

// Reports what the texts of the game document name and nobody defines: bundles, products, rules, kinds of events, and
// schedules that are none.
void CheckReferences(Engine::AuthoredJson& authored);
