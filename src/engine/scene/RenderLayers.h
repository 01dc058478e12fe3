#pragma once

#include <cstdint>
#include <string_view>

namespace Engine {

// Render layers say which cameras see an object. There are 32; a name that is asked for first gets the next free one.
int GetRenderLayer(std::string_view name);
std::uint32_t GetRenderLayerMask(std::string_view names);   // "Default, UI"

}  // namespace Engine
