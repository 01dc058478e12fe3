#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/SceneObject.h"

namespace Engine {

// Authored trees, one in each file below assets/templates, named after it. Once loaded, a template is a live object
// outside of every scene, whose components are never called; what is changed on it, later copies have.
//
//     <object name="PopupPause" extends="Popup">
//       <PopupPause quitButton="Panel/Quit"/>
//       <object name="Panel" size="620 480" sprite="popup/panel"> … </object>
//     </object>
//
// An object with `extends` begins as a copy of that template: children of the same name change what it brought, others
// are added. An attribute that isn't the object's own sets the field of that name on the first component that has one,
// here or below. `sprite` and `text` bring the component that shows them.
class Templates {
public:
    static SceneObject& Get(std::string_view name);    // an empty object if it is missing
    static SceneObject* Find(std::string_view name);
    static std::vector<std::string> GetNames();

    static std::shared_ptr<SceneObject> Load(const std::string& path);   // a scene's content, not kept here
    static std::shared_ptr<SceneObject> Parse(const std::string& text, const std::string& path = "text");

    // A whole copy that no scene holds yet.
    static std::shared_ptr<SceneObject> Copy(const SceneObject& original);
    // Puts one into the active scene, where its life begins. A large one had better be copied a frame before.
    static SceneObject& Place(const std::shared_ptr<SceneObject>& copy);
};

}  // namespace Engine
