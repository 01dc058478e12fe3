#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "engine/graphics/Canvas.h"
#include "engine/input/Input.h"
#include "game/foundation/commands/CommandQueue.h"

namespace Corvex::UI {

// A list of rows, stacked from the top down in the content of the engine's ScrollView, on whose object it stands. Rows are
// kept between rebuilds, by the ids of their items. While the player's own row is out of sight, a copy of it stands at
// the edge beyond which it lies.
//
// Templates call it ItemList. What lays out its rows itself does so between ResetCurrentOffset and ResizeContent.
class ScrollView : public Engine::Component, public Engine::IBeginDragHandler {
public:
    template <class U>
    using Rows = std::map<std::string, Engine::Handle<U>>;

    // Items have GetId and IsMine; fill(row, item, index) shows one.
    template <class T, class U, class Fill>
    void GenerateItems(const std::vector<T>& sortedItems, Rows<U>& currentItems, const Engine::Handle<U>& itemTemplate,
                       const Fill& fill, bool lockMyItem);

    void ResetCurrentOffset() { currentItemOffsetY = baseOffsetY; }
    void SetItemPosition(Engine::RectTransform& view);
    void SetItemPosition(const Engine::Component& view) { SetItemPosition(view.GetTransform()); }
    void ExtentContentHeight(float height) { currentItemOffsetY += perItemAddtionalOffsetY + height; }
    void ResizeContent(bool immediately);   // immediately: what is seen stays while the content grows above it

    void ScrollToTop();
    void ScrollToEnd(bool immediately);
    bool IsAtEnd() const;
    void Clear();                           // of the copy
    void SetActive(bool active) { GetObject().GetParent()->SetActive(active); }

    Engine::RectTransform& GetItemAnchor() const { return *itemAnchor; }
    const Engine::Handle<Engine::Component>& GetLockedItem() const { return lockedItem; }

    float baseOffsetY = 0, additionalOffsetY = 0, finalOffsetY = 0;   // above the rows, below them, at the very end
    float perItemAddtionalOffsetY = 0;                                // after each

    void OnBeginDrag(const Engine::PointerEvent& event) override;
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnLateUpdate() override;

private:
    float GetEnd() const;                   // the content's place there; 0 or less if all of it is seen

    template <class U>
    static U& MakeRow(const Engine::Handle<U>& itemTemplate, Engine::Transform& parent) {
        return Engine::SceneObject::Instantiate(itemTemplate, &parent);
    }
    template <class U>
    U& GetLockedCopy(const Engine::Handle<U>& itemTemplate);

    void Lock(Engine::Component& row, Engine::Component& copy);
    void InsetLockingArea(float rowHeight);
    void CheckAndLockItemPosition();

    Engine::Handle<Engine::RectTransform> itemAnchor;            // the content; its parent is the view
    Engine::Handle<Engine::RectTransform> lockingRectTransform;   // where the own row counts as seen
    Engine::Handle<Engine::Component> lockedItem;                 // the copy
    Engine::Handle<Engine::RectTransform> lockedObjectInList;
    Engine::Handle<Engine::CanvasGroup> lockedObjectInListCanvasGroup;
    Engine::Handle<Engine::SceneObject> ledge;                    // below the copy at the lower edge: no row sticks out there

    float currentItemOffsetY = 0;                                 // where the next row goes
    CommandLibrary::CommandQueue scrollQueue;
};

// ---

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
