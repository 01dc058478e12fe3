#pragma once

#include "engine/core/AuthoredJson.h"

// Reports references to things that don't exist, such as bundles, products and segmentation rules. Also reports unknown
// types of events, and invalid schedules.
void CheckReferences(Engine::AuthoredJson& authored);
