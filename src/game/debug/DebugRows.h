#pragma once

#include <functional>
#include <string>

#include "engine/core/Math.h"
#include "engine/scene/Component.h"
#include "engine/scene/ComponentTypes.h"

namespace Engine {
class Button;
class Image;
class Text;
class Toggle;
}

// Rows for the lists in the debug menu. Each row class has a template with the same name.
namespace Corvex {

// Each class of rows has a template of the same name. Creates a copy of it in the list.
template <class Row>
Row& AddDebugRow(Engine::Transform& list) {
    const auto templateName = Engine::ComponentTypes::GetName(typeid(Row));
    auto& object = Engine::SceneObject::Instantiate(templateName, &list);
    object.SetLayerOfTree(list.GetObject().GetLayer());   // the debug menu has its own camera, which only draws this layer
    return *object.template GetComponent<Row>();
}
void ClearDebugRows(Engine::Transform& list);

class DebugRow : public Engine::Component {
public:
    virtual void Refresh() {}   // updates what the row shows
};

// A name with a toggle.
class DebugToggleEntry : public DebugRow {
public:
    void SetData(const std::string& name, std::function<bool()> newIsOn, std::function<void(bool isOn)> newOnChanged);
    void Refresh() override;
    void Change(bool isOn) { onChanged(isOn); }

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::Text> nameText;
    Engine::Handle<Engine::Toggle> toggle;
    std::function<bool()> isOn;
    std::function<void(bool)> onChanged;
};

// A text with a button that removes it.
class DebugListEntry : public DebugRow {
public:
    // If `newOnRemoveEntryClicked` is null, the entry has no button.
    void SetData(const std::string& entry, std::function<void()> newOnRemoveEntryClicked);
    void Remove() { onRemoveEntryClicked(); }

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::Text> entryText;
    Engine::Handle<Engine::Transform> removeEntryButton;
    std::function<void()> onRemoveEntryClicked;
};

// A row with details that can be unfolded.
class DebugExpandableEntry : public DebugRow {
public:
    void SetExpandable(bool expandable);
    void ToggleExpand();

    void Describe(Engine::Fields& fields) override;

protected:
    Engine::Handle<Engine::Text> nameText;

private:
    Engine::Handle<Engine::SceneObject> expandButton, details;
    Engine::Handle<Engine::Text> expandButtonText;
    bool isExpanded = false;
};

}  // namespace Corvex
