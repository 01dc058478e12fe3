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

// The rows of the lists in the menu for testers. The template of each has the name of its class.
namespace Corvex {

template <class Row>
Row& AddDebugRow(Engine::Transform& list) {
    auto& row = Engine::SceneObject::Instantiate(Engine::ComponentTypes::GetName(typeid(Row)), &list);
    row.SetLayerOfTree(list.GetObject().GetLayer());
    return *row.template GetComponent<Row>();
}
void ClearDebugRows(Engine::Transform& list);

class DebugRow : public Engine::Component {
public:
    virtual void Refresh() {}   // what it shows may have changed
};

// A name, and whether it holds.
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

// A text that can be removed.
class DebugListEntry : public DebugRow {
public:
    void SetData(const std::string& entry, std::function<void()> newOnRemoveEntryClicked);   // none: it stays
    void Remove() { onRemoveEntryClicked(); }

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::Text> entryText;
    Engine::Handle<Engine::Transform> removeEntryButton;
    std::function<void()> onRemoveEntryClicked;
};

// Shows more when it is unfolded.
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
