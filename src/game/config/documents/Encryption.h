#pragma once

#include <optional>
#include <string>

#include "engine/core/Json.h"

namespace Corvex {

// The documents that the game comes with. They are enciphered, for players are not to change them.
class Encryption {
public:
    static std::optional<Engine::Json> GetCheckedJsonData(const std::string& name);   // none where there is none
};

}  // namespace Corvex
