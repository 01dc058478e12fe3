#include "game/config/records/SmallSections.h"

#include <fmt/format.h>

#include "engine/core/Enum.h"

namespace Corvex {

std::string ProfileSelectionData::GetId() const {
    return fmt::format("{}_{}", Engine::ToName(contentType), contentValue);
}

}  // namespace Corvex
