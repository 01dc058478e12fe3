#include "sdk/common/collections/DictionaryAccumulator.h"

#include <nlohmann/json.hpp>

namespace Vantor::CommonSdk {

std::string ToLogText(const std::string& text) { return text; }
std::string ToLogText(const Engine::Json& value) {
    return value.is_string() ? value.get<std::string>() : value.dump(-1, ' ', false, Engine::Json::error_handler_t::replace);
}

}  // namespace Vantor::CommonSdk
