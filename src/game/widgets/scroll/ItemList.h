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
                       const Fill& fill, bool pinMyRow);

    void ResetCurrentOffset() { currentItemOffsetY = baseOffsetY; }
    void SetItemPosition(Engine::RectTransform& view);
    void SetItemPosition(const Engine::Component& view) { SetItemPosition(view.GetTransform()); }
    void ExtentContentHeight(float height) { currentItemOffsetY += perItemAddtionalOffsetY + height; }
    void ResizeContent(bool keepRowsInPlace);   // if rows were added at the top, keepRowsInPlace prevents a jump

    void ScrollToTop();
    void ScrollToEnd(bool immediately);
    bool IsAtEnd() const;                   // also true while ScrollToEnd() is still scrolling there
    void RemovePinnedCopy();                // removes the copy of the player's row, but no rows
    void SetActive(bool active) { GetObject().GetParent()->SetActive(active); }

    Engine::RectTransform& GetItemAnchor() const { return *itemAnchor; }
    const Engine::Handle<Engine::Component>& GetLockedItem() const { return pinnedCopy; }   // the copy of the player's row, or null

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
    template <class T, class U>
    static void RemoveOldRows(const std::vector<T>& items, Rows<U>& rows);
    template <class U>
    U& GetPinnedCopy(const Engine::Handle<U>& itemTemplate);

    // The player's own row is always visible: if it is out of sight, a copy is pinned to the nearest edge of the list.
    void PinRow(Engine::Component& row, Engine::Component& copy);
    void SetAreaWhereRowIsVisible(float rowHeight);
    void UpdatePinnedCopy();
    void MoveCopyToEdge(bool isAtTop);

    Engine::Handle<Engine::RectTransform> itemAnchor;            // the content; its parent is the visible area
    Engine::Handle<Engine::RectTransform> lockingRectTransform;   // area where the player's row counts as visible
    Engine::Handle<Engine::Component> pinnedCopy;                 // copy of the player's row
    Engine::Handle<Engine::RectTransform> ownRow;                 // the player's row in the list
    Engine::Handle<Engine::CanvasGroup> ownRowGroup;              // component of ownRow; may be null
    Engine::Handle<Engine::SceneObject> ledge;                    // hides rows below the copy if the copy is at the lower edge

    float currentItemOffsetY = 0;                                 // position of the next row
    CommandLibrary::CommandQueue scrollQueue;
};

// Shows a row for each item, for example for each player in a ranking. `fill` writes an item into its row. Items that were in the
// list before keep their rows (`currentItems`). With `pinMyRow`, the player always sees their own row: while it is scrolled out of
// sight, a copy of it stays at the edge of the list.
template <class T, class U, class Fill>
void ScrollView::GenerateItems(const std::vector<T>& sortedItems, Rows<U>& currentItems,
                               const Engine::Handle<U>& itemTemplate, const Fill& fill, bool pinMyRow) {
    RemoveOldRows(sortedItems, currentItems);
    bool hasPinnedRow = false;
    ResetCurrentOffset();   // SetItemPosition() places each row below the last one, and starts at the top again
    for (int i = 0; const T& item : sortedItems) {
        Engine::Handle<U>& row = currentItems[item.GetId()];
        if (!row) row = MakeRow(itemTemplate, *itemAnchor);
        fill(*row, item, i);
        row->GetObject().SetActive(true);
        const bool mustPin = pinMyRow && !hasPinnedRow && item.IsMine();
        if (mustPin) {
            hasPinnedRow = true;
            U& copy = GetPinnedCopy(itemTemplate);
            fill(copy, item, i);
            PinRow(*row, copy);
        }
        SetItemPosition(*row);
        ++i;
    }
    if (!hasPinnedRow) RemovePinnedCopy();   // the player's row may have been in the list before
    // When the player's row scrolls away, the copy appears as soon as the row has reached the copy's place at the edge. So the area
    // in which the row itself is visible ends one row before the edge.
    if (!currentItems.empty()) SetAreaWhereRowIsVisible(currentItems.begin()->second->GetTransform().GetSize().y);
    ResizeContent(/*keepRowsInPlace=*/false);
}

// Removes the rows of items that aren't in the list any more.
template <class T, class U>
void ScrollView::RemoveOldRows(const std::vector<T>& items, Rows<U>& rows) {
    std::set<std::string> ids;
    for (const T& item : items) ids.insert(item.GetId());
    for (auto current = rows.begin(); current != rows.end();) {
        const auto& [id, row] = *current;
        if (ids.contains(id)) {
            ++current;
        } else {
            row->GetObject().Destroy();
            current = rows.erase(current);
        }
    }
}

// Returns the copy of the player's row that stays at the edge of the list while the row itself is out of sight. Creates the copy if
// there is none.
template <class U>
U& ScrollView::GetPinnedCopy(const Engine::Handle<U>& itemTemplate) {
    if (auto* copy = dynamic_cast<U*>(pinnedCopy.Get())) return *copy;
    RemovePinnedCopy();   // there may be a copy of another type
    U& copy = MakeRow(itemTemplate, GetTransform());
    copy.GetObject().SetName(copy.GetName() + " (Locked)");
    pinnedCopy = copy;
    return copy;
}

}  // namespace Corvex::UI
