#include "game/state/trees/PromisedBundle.h"

namespace Corvex {

template class JsonSetting<Bundle>;

}  // namespace Corvex
