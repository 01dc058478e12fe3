#include "engine/scene/ComponentTypes.h"

#include <algorithm>
#include <typeindex>
#include <unordered_map>

#include "engine/core/Log.h"

namespace Engine {
namespace {

struct Types {
    std::unordered_map<std::string_view, ComponentTypes::Factory> factories, replacements;
    std::unordered_map<std::type_index, std::string_view> names;
};

Types& GetTypes() {
    static Types types;
    return types;
}

}  // namespace

ComponentTypes::Registration::Registration(std::string_view name, const std::type_info& type, Factory factory,
                                           bool replaces) {
    auto& factories = replaces ? GetTypes().replacements : GetTypes().factories;
    if (!factories.emplace(name, factory).second) Log::Error("two component types are named {}", name);
    GetTypes().names.emplace(type, name);
}

std::shared_ptr<Component> ComponentTypes::Make(std::string_view name) {
    for (auto* factories : {&GetTypes().replacements, &GetTypes().factories}) {
        if (const auto found = factories->find(name); found != factories->end()) return found->second();
    }
    return nullptr;
}

std::string_view ComponentTypes::GetName(const std::type_info& type) {
    const auto found = GetTypes().names.find(type);
    if (found != GetTypes().names.end()) return found->second;

    // Types that aren't registered are named after their class, without namespaces.
    static std::unordered_map<std::type_index, std::string> others;
    auto& name = others[type];
    if (name.empty()) {
        name = DemangleTypeName(type);
        name.erase(0, name.rfind("::") == std::string::npos ? 0 : name.rfind("::") + 2);
    }
    return name;
}

std::vector<std::string_view> ComponentTypes::GetNames() {
    std::vector<std::string_view> names;
    for (auto& [name, factory] : GetTypes().factories) names.push_back(name);
    std::ranges::sort(names);
    return names;
}

}  // namespace Engine
