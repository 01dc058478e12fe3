#pragma once

#include <memory>
#include <string_view>
#include <typeinfo>
#include <vector>

namespace Engine {

class Component;

// All component types by the names that are used in templates. Register each type in its .cpp file:
//
//     REGISTER_COMPONENT(PopupPause)
//
// A derived class can replace an engine type of the same name in all templates:
//
//     REPLACE_COMPONENT(Button, Corvex::UI::Button)
class ComponentTypes {
public:
    using Factory = std::shared_ptr<Component> (*)();

    static std::shared_ptr<Component> Make(std::string_view name);   // null if the type is unknown
    static std::string_view GetName(const std::type_info& type);
    static std::vector<std::string_view> GetNames();

    struct Registration {
        Registration(std::string_view name, const std::type_info& type, Factory factory, bool replaces = false);
    };
};

#define REGISTER_COMPONENT_TYPE(name, replaces, ...)                                              \
    static const ::Engine::ComponentTypes::Registration registration##name(                       \
        #name, typeid(__VA_ARGS__),                                                               \
        []() -> std::shared_ptr<::Engine::Component> { return std::make_shared<__VA_ARGS__>(); }, replaces);
#define REGISTER_COMPONENT_AS(name, ...) REGISTER_COMPONENT_TYPE(name, false, __VA_ARGS__)
#define REGISTER_COMPONENT(name) REGISTER_COMPONENT_AS(name, name)
#define REPLACE_COMPONENT(name, ...) REGISTER_COMPONENT_TYPE(name, true, __VA_ARGS__)

}  // namespace Engine
