#pragma once

#include <optional>
#include <string>

#include "engine/core/Json.h"

namespace Corvex {

// Reads the documents that are included in the game. They are encrypted, because players must not change them.
class Encryption {
public:
    static std::optional<Engine::Json> GetCheckedJsonData(const std::string& name);   // null if there is no such document
};

}  // namespace Corvex
