#pragma once

#include <algorithm>
#include <optional>
#include <vector>

#include "engine/graphics/Image.h"
#include "game/foundation/commands/CommandQueue.h"
#include "game/menu/BottomUiElement.h"
#include "game/menu/PageStore.h"
#include "game/widgets/input/ButtonBlockManager.h"
#include "game/widgets/input/DragDetector.h"

namespace Corvex {

// The bar at the bottom of the main menu, with a button for each page. The pages lie side by side. The player can change
// the page by a tap or a swipe, and the game can do it like this:
//
//     if (const auto bar = BottomUi::GetInstance()) bar->SelectElement(bar->GetIndex<PageMaps>());
//
// `position` is the number of the page in the middle of the screen. All pages are placed relative to it, so a movement can be
// interrupted at any time. Pages are only told that they are in view when the movement has ended.
class BottomUi : public Engine::Component, public Zuzivaz::IResizable {
public:
    static const Engine::Handle<BottomUi>& GetInstance() { return instance; }   // null outside the main menu

    Engine::Handle<UIPageBase> GetSelectedPage() const { return pages[selectedIndex]; }
    template <class Page> bool IsSelected() const { return dynamic_cast<Page*>(GetSelectedPage().Get()); }
    template <class Page> int GetIndex() const;       // -1 if there is no such page
    template <class Page> Engine::Handle<BottomUiElement> GetElement() const {
        const int index = GetIndex<Page>();
        return index < 0 ? nullptr : elements[index];
    }
    const std::vector<Engine::Handle<BottomUiElement>>& GetElements() const { return elements; }

    // Show a page. The second function returns a queue that ends when the page has stopped moving. Both do nothing if the
    // page is already selected, or while offers are shown.
    void SelectElement(int index) { SelectElement(index, selectionTime); }
    CommandLibrary::CommandQueue SelectElement(int index, double time);

    void ShowStoreWithGoldFocus() { ShowStore(Purchasable::ShopFocus::Coins); }
    void ShowStoreWithHeartsFocus() { ShowStore(Purchasable::ShopFocus::Hearts); }

    void ResizeUI() override;
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnStart() override;
    void OnUpdate() override;
    void OnDisable() override;

private:
    static constexpr double selectionTime = 0.5;
    static constexpr float selectedWidthFactor = 1.5f;   // the selected button is wider than the others

    void OnCounterTapped(Purchasable::ShopFocus focus);
    void ShowStore(Purchasable::ShopFocus focus);
    PageStore* GetStore() const;
    void PrepareStoreForLesson();
    void MoveToPage(int index, double time);
    void NotifyPages();

    void OnDragged(const Zuzivaz::DragEventArgs& e);
    void StartDrag();
    void ChangeDrag(float amount);
    void FollowFinger();
    void EndDrag();

    float GetWholeWidth() const { return GetTransform().GetSize().x + 2; }
    float GetNarrowWidth() const { return width / (static_cast<float>(elements.size()) - 1 + selectedWidthFactor); }
    float GetCenter(int index) const;   // the button's distance from the middle of the bar
    int GetLastIndex() const { return static_cast<int>(pages.size()) - 1; }
    bool IsAtRest() const { return !isDragging && position == static_cast<float>(selectedIndex); }
    void ShowPosition(float newPosition);
    void MoveHighlight();
    void ShowSelection();

    static Engine::Handle<BottomUi> instance;

    std::vector<Engine::Handle<BottomUiElement>> elements;
    std::vector<Engine::Handle<UIPageBase>> pages;
    Engine::Handle<Engine::RectTransform> selectionHighlight;
    Engine::Handle<Zuzivaz::DragDetector> dragDetector;
    // How far a slow drag or a quick swipe must go to change the page, in canvas units.
    float dragThreshold = 230, swipeThreshold = 30;
    double swipeTimeThreshold = 0.4;   // seconds; shorter drags count as swipes

    float width = 0;                                  // width of a page
    int selectedIndex = 0;
    int notifiedIndex = 0;   // the last page that was told that it is in view
    float position = 0;      // number of the page in the middle of the screen. For example, 1.5 is between two pages.
    CommandLibrary::CommandQueue pageChangeQueue;
    std::optional<Zuzivaz::ButtonHold> buttonBlock;    // blocks buttons while a tap changes the page

    bool isDragging = false;
    float dragStart = 0;      // `position` at the beginning of the drag
    float dragAmount = 0;     // in canvas units
    double dragStarted = 0;   // in unscaled time
};

template <class Page>
int BottomUi::GetIndex() const {
    const auto found = std::ranges::find_if(pages, [](const auto& each) { return dynamic_cast<Page*>(each.Get()); });
    return found == pages.end() ? -1 : static_cast<int>(found - pages.begin());
}

}  // namespace Corvex
