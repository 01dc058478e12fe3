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

// The bar below the main menu, with a button for each page. The pages lie side by side, and the bar brings one of them into
// view: by a tap, by a swipe, or because the game asks for it.
//
//     if (const auto bar = BottomUi::GetInstance()) bar->SelectElement(bar->GetIndex<PageMaps>());
//
// All places follow from one number, the page at the middle of the screen, so that a movement may be cut off anywhere. Pages
// are told once the strip has come to rest.
class BottomUi : public Engine::Component, public Zuzivaz::IResizable {
public:
    static const Engine::Handle<BottomUi>& GetInstance() { return instance; }   // none outside the menu

    Engine::Handle<UIPageBase> GetSelectedPage() const { return pages[selectedIndex]; }
    template <class Page> bool IsSelected() const { return dynamic_cast<Page*>(GetSelectedPage().Get()); }
    template <class Page> int GetIndex() const;       // -1: there is no such page
    template <class Page> Engine::Handle<BottomUiElement> GetElement() const {
        const int index = GetIndex<Page>();
        return index < 0 ? nullptr : elements[index];
    }
    const std::vector<Engine::Handle<BottomUiElement>>& GetElements() const { return elements; }

    // The second one gives a queue that ends when the page has come to rest, for whoever goes on then. Neither does anything
    // for the page that is chosen, nor while offers show.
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

    void OnCounterTapped(Purchasable::ShopFocus focus);
    void ShowStore(Purchasable::ShopFocus focus);
    PageStore* GetStore() const;
    void Select(int index, double time);
    void TellPages();

    void OnDragged(const Zuzivaz::DragEventArgs& e);
    void StartDrag();
    void ChangeDrag(float amount);
    void EndDrag();

    float GetWholeWidth() const { return GetTransform().GetSize().x + 2; }
    float GetNarrowWidth() const { return width / (static_cast<float>(elements.size()) + 0.5f); }
    float GetCenter(int index) const;   // of a button, from the middle of the bar
    int GetLastIndex() const { return static_cast<int>(pages.size()) - 1; }
    bool IsAtRest() const { return !isDragging && position == static_cast<float>(selectedIndex); }
    void ShowPosition(float newPosition);
    void ShowSelection();

    static Engine::Handle<BottomUi> instance;

    std::vector<Engine::Handle<BottomUiElement>> elements;
    std::vector<Engine::Handle<UIPageBase>> pages;
    Engine::Handle<Engine::RectTransform> selectionHighlight;
    Engine::Handle<Zuzivaz::DragDetector> dragDetector;
    float dragThreshold = 230, swipeThreshold = 30;   // that a slow and a quick drag need to change the page
    double swipeTimeThreshold = 0.4;

    float width = 0;                                  // of a page
    int selectedIndex = 0;
    int toldIndex = 0;                                // the page that knows that it is in view
    float position = 0;                               // the page in the middle of the screen; 1.5 is between two
    CommandLibrary::CommandQueue pageChangeQueue;
    std::optional<Zuzivaz::ButtonHold> buttonHold;    // while a tap changes the page

    bool isDragging = false;
    float dragStart = 0;                              // the position when it began
    float dragAmount = 0;                             // canvas units
    double dragStarted = 0;
};

template <class Page>
int BottomUi::GetIndex() const {
    const auto found = std::ranges::find_if(pages, [](const auto& each) { return dynamic_cast<Page*>(each.Get()); });
    return found == pages.end() ? -1 : static_cast<int>(found - pages.begin());
}

}  // namespace Corvex
