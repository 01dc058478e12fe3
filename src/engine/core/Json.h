#pragma once

#include <stdexcept>

#include <nlohmann/json_fwd.hpp>

namespace Engine {

// Keeps the members of objects in their original order.
using Json = nlohmann::ordered_json;

class JsonError : public std::runtime_error {
public:
    using runtime_error::runtime_error;
};

}  // namespace Engine
