#include "game/foundation/settings/JsonSetting.h"

namespace Corvex {

template class JsonSetting<std::vector<bool>>;
template class JsonSetting<std::vector<int>>;
template class JsonSetting<std::vector<std::int64_t>>;
template class JsonSetting<std::vector<std::string>>;

}  // namespace Corvex
