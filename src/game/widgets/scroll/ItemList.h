#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "engine/graphics/Canvas.h"
#include "engine/input/Input.h"
#include "game/foundation/commands/CommandQueue.h"

namespace Corvex::UI {

// A list of rows in the content of an Engine::ScrollView, which is a component of the same object. When the list is rebuilt,
// items keep their rows. If the player's own row is out of sight, a copy of the row is shown at the nearest edge.
//
// In templates, this class is called ItemList. If you add rows without GenerateItems(), call ResetCurrentOffset()
// before, and ResizeContent() afterwards.
class ScrollView : public Engine::Component, public Engine::IBeginDragHandler {
public:
    template <class U>
    using Rows = std::map<std::string, Engine::Handle<U>>;

    // Shows one row for each item. `fill(row, item, index)` updates a row. Items need the functions GetId() and IsMine().
    template <class T, class U, class Fill>
    void GenerateItems(const std::vector<T>& sortedItems, Rows<U>& currentItems, const Engine::Handle<U>& itemTemplate,
                       const Fill& fill, bool lockMyItem);

    void ResetCurrentOffset() { currentItemOffsetY = baseOffsetY; }
    void SetItemPosition(Engine::RectTransform& view);
    void SetItemPosition(const Engine::Component& view) { SetItemPosition(view.GetTransform()); }
    void ExtentContentHeight(float height) { currentItemOffsetY += perItemAddtionalOffsetY + height; }
    void ResizeContent(bool immediately);   // `immediately`: keeps visible rows in place if rows were added above

    void ScrollToTop();
    void ScrollToEnd(bool immediately);
    bool IsAtEnd() const;
    void Clear();                           // removes the copy of the player's row
    void SetActive(bool active) { GetObject().GetParent()->SetActive(active); }

    Engine::RectTransform& GetItemAnchor() const { return *itemAnchor; }
    const Engine::Handle<Engine::Component>& GetLockedItem() const { return lockedItem; }

    // The space above the rows is `baseOffsetY`. The space below the rows is `additionalOffsetY` plus `finalOffsetY`.
    float baseOffsetY = 0, additionalOffsetY = 0, finalOffsetY = 0;
    float perItemAddtionalOffsetY = 0;   // space after each row

    void OnBeginDrag(const Engine::PointerEvent& event) override;
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnLateUpdate() override;

private:
    float GetEnd() const;                   // how far the list can be scrolled; 0 or less if all rows fit

    template <class U>
    static U& MakeRow(const Engine::Handle<U>& itemTemplate, Engine::Transform& parent) {
        return Engine::SceneObject::Instantiate(itemTemplate, &parent);
    }
    template <class U>
    U& GetLockedCopy(const Engine::Handle<U>& itemTemplate);

    void Lock(Engine::Component& row, Engine::Component& copy);
    void InsetLockingArea(float rowHeight);
    void CheckAndLockItemPosition();

    Engine::Handle<Engine::RectTransform> itemAnchor;            // the content; its parent is the visible area
    Engine::Handle<Engine::RectTransform> lockingRectTransform;   // area where the player's row counts as visible
    Engine::Handle<Engine::Component> lockedItem;                 // copy of the player's row
    Engine::Handle<Engine::RectTransform> lockedObjectInList;
    Engine::Handle<Engine::CanvasGroup> lockedObjectInListCanvasGroup;
    Engine::Handle<Engine::SceneObject> ledge;                    // hides rows below the copy if the copy is at the lower edge

    float currentItemOffsetY = 0;                                 // position of the next row
    CommandLibrary::CommandQueue scrollQueue;
};

template <class T, class U, class Fill>
void ScrollView::GenerateItems(const std::vector<T>& sortedItems, Rows<U>& currentItems,
                               const Engine::Handle<U>& itemTemplate, const Fill& fill, bool lockMyItem) {
    std::set<std::string> ids;
    for (const T& item : sortedItems) ids.insert(item.GetId());
    std::erase_if(currentItems, [&](const auto& row) {
        if (ids.contains(row.first)) return false;
        row.second->GetObject().Destroy();
        return true;
    });

    bool isLocked = false;
    ResetCurrentOffset();
    for (int i = 0; const T& item : sortedItems) {
        Engine::Handle<U>& row = currentItems[item.GetId()];
        if (!row) row = MakeRow(itemTemplate, *itemAnchor);
        fill(*row, item, i);
        row->GetObject().SetActive(true);
        if (lockMyItem && !isLocked && item.IsMine()) {
            isLocked = true;
            U& copy = GetLockedCopy(itemTemplate);
            fill(copy, item, i);
            Lock(*row, copy);
        }
        SetItemPosition(*row);
        ++i;
    }
    if (!isLocked) Clear();
    if (!currentItems.empty()) InsetLockingArea(currentItems.begin()->second->GetTransform().GetSize().y);
    ResizeContent(false);
}

template <class U>
U& ScrollView::GetLockedCopy(const Engine::Handle<U>& itemTemplate) {
    if (auto* copy = dynamic_cast<U*>(lockedItem.Get())) return *copy;
    Clear();
    U& copy = MakeRow(itemTemplate, GetTransform());
    copy.GetObject().SetName(copy.GetName() + " (Locked)");
    lockedItem = copy;
    return copy;
}

}  // namespace Corvex::UI
