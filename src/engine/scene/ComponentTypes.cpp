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

// Makes a component type known, so that templates can use it. If `replaces` is true, templates get this type instead of the
// engine's own type with the same name.
ComponentTypes::Registration::Registration(std::string_view name, const std::type_info& type, Factory factory,
                                           bool replaces) {
    auto& factories = replaces ? GetTypes().replacements : GetTypes().factories;
    if (!factories.emplace(name, factory).second) Log::Error("two component types are named {}", name);
    GetTypes().names.emplace(type, name);
}

// Creates a component by the name of its type, for example "Button". Returns null if there is no such type. If the game replaces a
// type of the engine, creates the game's type.
std::shared_ptr<Component> ComponentTypes::Make(std::string_view name) {
    for (auto* factories : {&GetTypes().replacements, &GetTypes().factories}) {
        if (const auto found = factories->find(name); found != factories->end()) return found->second();
    }
    return nullptr;
}

// Returns the name that a component type has in templates, for example "Button".
std::string_view ComponentTypes::GetName(const std::type_info& type) {
    const auto found = GetTypes().names.find(type);
    if (found != GetTypes().names.end()) return found->second;

    // Types that aren't registered are named after their class, without namespaces.
    static std::unordered_map<std::type_index, std::string> unregistered;
    auto& name = unregistered[type];
    if (name.empty()) {
        name = DemangleTypeName(type);
        if (const auto colons = name.rfind("::"); colons != std::string::npos) name.erase(0, colons + 2);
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
