#pragma once

#include <functional>
#include <string>

#include "engine/scene/Component.h"
#include "engine/scene/ComponentTypes.h"

namespace Engine {
class Button;
class Image;
class Text;
class Toggle;
}

// The rows of the lists in the menu for testers. The template of each has the name of its class.
namespace Corvex {

template <class Row>
Row& AddDebugRow(Engine::Transform& list) {
    auto& row = Engine::SceneObject::Instantiate(Engine::ComponentTypes::GetName(typeid(Row)), &list);
    row.SetLayerOfTree(list.GetObject().GetLayer());
    return *row.template GetComponent<Row>();
}
void ClearDebugRows(Engine::Transform& list);

// A name, and whether it holds.
class DebugToggleEntry : public Engine::Component {
public:
    void SetData(const std::string& name, bool isOn, std::function<void(bool isOn)> newOnChanged);
    void Change(bool isOn) { onChanged(isOn); }

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::Text> nameText;
    Engine::Handle<Engine::Toggle> toggle;
    std::function<void(bool)> onChanged;
};

// Shows more when it is unfolded.
class DebugExpandableEntry : public Engine::Component {
public:
    void SetExpandable(bool expandable);
    void ToggleExpand();

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::SceneObject> expandButton, details;
    Engine::Handle<Engine::Text> expandButtonText;
    bool isExpanded = false;
};

// An item of the configuration that a tester starts and stops, whether or not the player would get it.
class BaseInfoItem : public DebugExpandableEntry {
public:
    virtual void Activate() = 0;
    virtual void Deactivate() = 0;

    void Describe(Engine::Fields& fields) override;

protected:
    struct State {
        std::string name, info;
        bool fitsPlayer, isActive;
    };
    void Show(const State& state);

private:
    Engine::Handle<Engine::Text> nameText, infoText;
    Engine::Handle<Engine::Button> activateButton, deactivateButton;
    Engine::Handle<Engine::Image> backgroundImage;
};

}  // namespace Corvex
