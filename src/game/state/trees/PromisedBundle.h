#pragma once

#include "game/config/records/Bundle.h"
#include "game/foundation/settings/JsonSetting.h"

namespace Corvex {

// What the player was shown, as it was then: a later configuration may have something else under the same id.
using PromisedBundle = JsonSetting<Bundle>;
extern template class JsonSetting<Bundle>;

}  // namespace Corvex
