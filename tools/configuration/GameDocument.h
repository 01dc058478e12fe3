#pragma once

#include "engine/core/AuthoredJson.h"

// Reports what is wrong with the game document: rows that it can't hold, what the game would refuse, and what it could live with
// though nobody meant it.
void CheckGameDocument(Engine::AuthoredJson& authored);
