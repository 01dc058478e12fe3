#pragma once

#include <nlohmann/json_fwd.hpp>

namespace Engine {

// Keeps the order of members, and tells whole and broken numbers, null and absent apart.
using Json = nlohmann::ordered_json;

}  // namespace Engine
