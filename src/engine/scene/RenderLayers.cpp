#include "engine/scene/RenderLayers.h"

#include <algorithm>
#include <string>
#include <vector>

#include "engine/core/Log.h"

namespace Engine {
namespace {

std::vector<std::string>& GetNames() {
    static std::vector<std::string> names = {"Default", "UI", "Popups"};
    return names;
}

}  // namespace

int GetRenderLayer(std::string_view name) {
    auto& names = GetNames();
    const auto found = std::ranges::find(names, name);
    if (found != names.end()) return static_cast<int>(found - names.begin());
    if (names.size() == 32) {
        Log::Error("there is no room for the render layer {}", name);
        return 0;
    }
    names.emplace_back(name);
    return static_cast<int>(names.size()) - 1;
}

std::string_view GetRenderLayerName(int layer) {
    return layer >= 0 && layer < static_cast<int>(GetNames().size()) ? std::string_view(GetNames()[layer]) : "";
}

std::uint32_t GetRenderLayerMask(std::string_view names) {
    std::uint32_t mask = 0;
    while (!names.empty()) {
        const auto end = std::min(names.find(','), names.size());
        auto name = names.substr(0, end);
        names.remove_prefix(std::min(end + 1, names.size()));
        name.remove_prefix(std::min(name.find_first_not_of(' '), name.size()));
        if (!name.empty()) mask |= 1u << GetRenderLayer(name);
    }
    return mask;
}

}  // namespace Engine
