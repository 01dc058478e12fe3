#pragma once

#include "game/config/records/Bundle.h"
#include "game/foundation/settings/JsonSetting.h"

namespace Corvex {

// A copy of a bundle as the player has seen it. The configuration may change later, and have other contents for the same ID.
using PromisedBundle = JsonSetting<Bundle>;
extern template class JsonSetting<Bundle>;

}  // namespace Corvex
