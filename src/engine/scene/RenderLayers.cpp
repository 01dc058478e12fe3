#include "engine/scene/RenderLayers.h"

#include <algorithm>
#include <string>
#include <vector>

#include "engine/core/Log.h"
#include "engine/core/Strings.h"

namespace Engine {
namespace {

std::vector<std::string>& GetNames() {
    static std::vector<std::string> names = {"Default", "UI", "Popups"};
    return names;
}

}  // namespace

// Returns the number of a render layer. It decides which cameras show an object. Each new name adds a layer. There can be 32,
// because cameras have a mask with one bit for each.
int GetRenderLayer(std::string_view name) {
    auto& names = GetNames();
    const auto found = std::ranges::find(names, name);
    if (found != names.end()) return static_cast<int>(found - names.begin());
    if (names.size() == 32) {
        Log::Error("can't add the render layer {}: there are already 32", name);
        return 0;
    }
    names.emplace_back(name);
    return static_cast<int>(names.size()) - 1;
}

std::uint32_t GetRenderLayerMask(std::string_view names) {
    std::uint32_t mask = 0;
    for (const auto name : Split(names, ',')) mask |= 1u << GetRenderLayer(name);
    return mask;
}

}  // namespace Engine
