#pragma once

#include <cstdint>
#include <string_view>

namespace Engine {

// Render layers decide which cameras show an object. A new name gets the next free number. There can be 32 layers at
// most.
int GetRenderLayer(std::string_view name);
std::uint32_t GetRenderLayerMask(std::string_view names);   // for example "Default, UI"

}  // namespace Engine
