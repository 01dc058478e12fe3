#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/SceneObject.h"

namespace Engine {

// Templates for objects. Each file in assets/templates contains one template with the same name. A loaded template is a
// SceneObject that isn't part of a scene, so functions such as OnUpdate() are never called for its components. If code
// changes a template, this affects all later copies.
//
//     <object name="PopupPause" extends="Popup">
//       <PopupPause quitButton="Panel/Quit"/>
//       <object name="Panel" size="620 480" sprite="popup/panel"> … </object>
//     </object>
//
// With `extends`, an object begins as a copy of another template. Each child element then changes the copied child with
// the same name, or adds a new child if there is none.
//
// The attributes `active`, `tag`, `layer` and `anchor` belong to the object itself. All others, such as `size` or
// `sprite`, set the field with this name in one of the object's components, or else in one of its children. If there is
// no such field, `sprite` adds an Image component, and `text` adds a Text component.
class Templates {
public:
    static SceneObject& Get(std::string_view name);    // returns an empty object if the template is missing
    static SceneObject* Find(std::string_view name);
    static std::vector<std::string> GetNames();

    static std::shared_ptr<SceneObject> Load(const std::string& path);   // reads a scene; the result isn't cached
    static std::shared_ptr<SceneObject> Parse(const std::string& text, const std::string& path = "text");

    // Copies an object with all its children. The copy isn't part of a scene yet.
    static std::shared_ptr<SceneObject> Copy(const SceneObject& original);
    // Adds a result of Copy() to the active scene, and calls OnCreate for its components. If an object is large, call
    // Copy() one frame earlier to avoid a long frame.
    static SceneObject& Place(const std::shared_ptr<SceneObject>& copy);
};

}  // namespace Engine
