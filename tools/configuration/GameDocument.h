#pragma once

#include "engine/core/AuthoredJson.h"

// Reports mistakes in the game's configuration: fields that don't exist or have the wrong type, values that the game would
// refuse, and values that are allowed but make no sense.
void CheckGameDocument(Engine::AuthoredJson& authored);
