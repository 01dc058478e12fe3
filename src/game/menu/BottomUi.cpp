#include "game/menu/BottomUi.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/events/TriggerManager.h"
#include "game/foundation/commands/Attention.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/LogContextHandler.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/rewards/InterfaceCurrency.h"
#include "game/store/lives/InterfaceHearts.h"
#include "game/tutorials/EventTutorials.h"
#include "game/tutorials/FTUEManager.h"
#include "game/tutorials/PowerUpTutorials.h"
#include "game/widgets/layout/CanvasScalerInitializer.h"
#include "game/widgets/motion/InterfaceTransition.h"

namespace Corvex {

using CommandLibrary::CommandList;
using CommandLibrary::CommandQueue;
using CommandLibrary::Commands;
using CommandLibrary::Ease;
using CommandLibrary::Ref;
using Purchasable::ShopFocus;
using Zuzivaz::CanvasScalerInitializer;
using Zuzivaz::DragPhase;

REGISTER_COMPONENT(BottomUi)

Engine::Handle<BottomUi> BottomUi::instance;

void BottomUi::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, elements, pages, selectionHighlight, dragDetector, dragThreshold, swipeThreshold, swipeTimeThreshold);
}

// The page in the middle, which has the map, is selected first. A tap on the gold or the lives opens the shop.
void BottomUi::OnCreate() {
    instance = this;
    selectedIndex = notifiedIndex = GetLastIndex() / 2;
    position = static_cast<float>(selectedIndex);
    for (std::size_t i = 0; i < elements.size(); ++i) {
        elements[i]->GetButton()->clicked.Add(*this, [this, i] { SelectElement(static_cast<int>(i)); });
    }
    LogContextHandler::sources.page = [bar = instance]() -> std::optional<std::string> {   // log entries contain the page
        if (!bar || !bar->IsActiveAndEnabled()) return {};
        return bar->GetSelectedPage()->GetName();
    };
    dragDetector->inputDragged.Add(this, &BottomUi::OnDragged);
    InterfaceCurrency::goldTapped.Add(*this, [this] { OnCounterTapped(ShopFocus::Coins); });
    Zuzivaz::InterfaceHearts::heartsTapped.Add(*this, [this] { OnCounterTapped(ShopFocus::Hearts); });
}

// All pages are at the same place until they are resized, so only the selected one is shown.
void BottomUi::OnStart() {
    for (const auto& page : pages) page->SetShown(page == GetSelectedPage());
    StartRoutine(Zuzivaz::ResizeInNextFrame(*this));
}

// If the menu was hidden during a page change, the change is finished at once.
void BottomUi::OnEnable() {
    if (width != 0) ShowSelection();
}

void BottomUi::OnDisable() {
    pageChangeQueue = CommandQueue();
    isDragging = false;
    buttonBlock.reset();
}

// The pages of the menu lie side by side. Moves them while the player drags them, or when the player has chosen another page.
void BottomUi::OnUpdate() {
    const bool isLaidOut = width != 0;   // false until the first ResizeUI()
    const bool wasWindowResized = isLaidOut && width != GetWholeWidth();
    if (wasWindowResized) ResizeUI();
    if (isDragging) FollowFinger();
    pageChangeQueue.Update(Engine::Clock::GetDelta());   // the animation that slides the chosen page into view
    const bool hasOtherPageArrived = IsAtRest() && notifiedIndex != selectedIndex;
    if (hasOtherPageArrived) NotifyPages();
}

// Called in each frame while the player drags the pages of the menu sideways. The pages follow the finger a little later, so that
// they move smoothly.
void BottomUi::FollowFinger() {
    const float target = dragStart - dragAmount / width;   // the position under the finger
    // In 1/60 second, the distance to the target shrinks by a third. Longer frames shrink it more.
    const double remainingShare = std::pow(2 / 3.0, Engine::Clock::GetUnscaledDelta() * 60);
    ShowPosition(target + (position - target) * static_cast<float>(remainingShare));
}

// Called when another page has arrived in the middle of the screen. Tells it that it is in view now, and the previous page that it
// isn't any more.
void BottomUi::NotifyPages() {
    const int previous = notifiedIndex;
    notifiedIndex = selectedIndex;
    pages[notifiedIndex]->OnScreenScrolledIn();
    pages[previous]->OnScreenScrolledOut();
}

// --- Places

// Makes each page as wide as the screen. Also moves the bar up, so that the phone's system bar doesn't cover it. There is only room
// for that on narrow screens, because the menu is taller there.
void BottomUi::ResizeUI() {
    width = GetWholeWidth();
    for (const auto& page : pages) page->SetWidth(width);
    const bool isNarrowScreen = CanvasScalerInitializer::IsScreenNarrow();
    if (isNarrowScreen) {
        const Engine::Vector2 barPosition = {GetTransform().GetAnchoredPosition().x, CanvasScalerInitializer::GetBottomOffset()};
        const auto transition = GetComponentInParent<Zuzivaz::InterfaceTransition>();
        if (transition) {
            transition->UpdateTransition(GetTransform(), barPosition);   // the bar may be out of view at the moment
        } else {
            GetTransform().SetAnchoredPosition(barPosition);
        }
    }
    ShowSelection();
}

// Returns how far the middle of a button is from the middle of the bar. The selected button is wider, so it moves those after it.
float BottomUi::GetCenter(int index) const {
    const float widthFactor = index == selectedIndex ? selectedWidthFactor : 1;
    float leftEdge = static_cast<float>(index);   // as a multiple of the narrow buttons' width
    if (index > selectedIndex) leftEdge += selectedWidthFactor - 1;
    return GetNarrowWidth() * (leftEdge + widthFactor / 2) - width / 2;
}

// The pages of the menu lie side by side, and each is as wide as the screen. Moves them, so that the page with the number
// `newPosition` is in view. For example, 1.5 shows the right half of page 1 and the left half of page 2.
void BottomUi::ShowPosition(float newPosition) {
    position = newPosition;
    for (std::size_t i = 0; i < pages.size(); ++i) {
        Engine::RectTransform& page = pages[i]->GetTransform();
        const float pagesFromView = static_cast<float>(i) - position;
        page.SetAnchoredPosition({width * pagesFromView, page.GetAnchoredPosition().y});
        const bool isInView = std::abs(pagesFromView) < 1;
        pages[i]->SetShown(isInView);
    }
    MoveHighlight();
}

// The bar at the bottom of the menu has a button for each page. A highlight lies behind the button of the page in view. Moves it
// together with the pages.
void BottomUi::MoveHighlight() {
    // The selected button is wider than the others, and so is the highlight. But from page to page, it only moves by the width of a
    // narrow button. `position` is the number of the page in view, and 1.5 halfway between the pages 1 and 2.
    const float leftEdge = GetNarrowWidth() * position;   // from the left end of the bar
    const float highlightWidth = GetNarrowWidth() * selectedWidthFactor;
    const float middleOfBar = width / 2;
    selectionHighlight->SetAnchoredPosition({leftEdge + highlightWidth / 2 - middleOfBar,
                                             selectionHighlight->GetAnchoredPosition().y});
}

// Shows the selected page without an animation. This stops a running page change, whose target may be wrong after the
// window was resized.
void BottomUi::ShowSelection() {
    pageChangeQueue = CommandQueue();
    buttonBlock.reset();
    for (int i = 0; i <= GetLastIndex(); ++i) {
        BottomUiElement& element = *elements[i];
        const bool isSelected = i == selectedIndex;
        element.SetBaseWidth(GetNarrowWidth() * (isSelected ? selectedWidthFactor : 1));
        element.SetSelected(isSelected);
        element.GetTransform().SetAnchoredPosition({GetCenter(i), element.GetTransform().GetAnchoredPosition().y});
    }
    selectionHighlight->SetWidth(GetNarrowWidth() * selectedWidthFactor);
    ShowPosition(static_cast<float>(selectedIndex));
}

// --- Changes of the page

// The menu has several pages, such as the map and the store, and a bar with a button for each page. Called when the player has
// tapped one of these buttons, or when the game needs another page. Slides the page into view. The returned queue ends when the
// page has arrived, so that callers can wait for it.
CommandQueue BottomUi::SelectElement(int index, double time) {
    const bool areOffersOpening = DataFramework::Get<TriggerManager>()->IsShowingPopups();
    if (areOffersOpening) return CommandQueue();   // stay on this page until the player has seen all of them
    PrepareStoreForLesson();                       // a tutorial may be about to explain something in the store
    const bool isOtherPage = index != selectedIndex && index >= 0 && index <= GetLastIndex();
    if (!isOtherPage) return CommandQueue();

    // Until the page has arrived, the player can only tap the buttons of the bar. During a tutorial, they can't tap any.
    const bool isLessonRunning = FTUEManager::GetInstance()->IsRunning();
    const auto usableButtons = isLessonRunning ? UI::ButtonTag::None : UI::ButtonTag::MenuBar;
    if (!buttonBlock) buttonBlock.emplace(usableButtons);
    MoveToPage(index, time);
    const auto isMoving = [self = Engine::Handle(this)] { return self && self->IsActiveAndEnabled() && !self->IsAtRest(); };
    return CommandQueue().Enqueue(Commands::WaitWhile(isMoving));
}

// Two lessons, which are tutorials, explain something at the end of the store. If one of them is running, scrolls the store to its
// end, so that the player sees the right place as soon as the store opens.
void BottomUi::PrepareStoreForLesson() {
    const auto& lessons = *FTUEManager::GetInstance();
    const bool needsEndOfStore = lessons.IsRunningFTUE<SpinFTUE>() || lessons.IsRunningFTUE<RewardedVideoFTUE>();
    constexpr float farBeyondEnd = 99999;
    if (needsEndOfStore && GetStore()) GetStore()->SetScrollValue(farBeyondEnd);
}

// Opens the shop if the player taps a counter in the menu. Counters in levels and popups raise the same event, but don't
// open the shop here.
void BottomUi::OnCounterTapped(ShopFocus focus) {
    if (IsActiveAndEnabled() && !Popup::PopupManager::GetInstance().HasOpenPopup()) ShowStore(focus);
}

PageStore* BottomUi::GetStore() const {
    const int index = GetIndex<PageStore>();
    return index < 0 ? nullptr : dynamic_cast<PageStore*>(pages[index].Get());
}

void BottomUi::ShowStore(ShopFocus focus) {
    if (GetStore()) GetStore()->FocusOn(focus);
    SelectElement(GetIndex<PageStore>());
}

// Slides a page of the menu into view, and updates the bar below, which has a button for each page. After a short drag, `index` can
// also be the current page, which then slides back.
void BottomUi::MoveToPage(int index, double time) {
    const bool isOtherPage = index != selectedIndex;
    selectedIndex = index;
    if (isOtherPage) Attention::Drop();   // cancels what was going to follow on the old page, for example a tutorial
    CommandList changes;
    for (int i = 0; i <= GetLastIndex(); ++i) {
        const bool isSelected = i == selectedIndex;   // this button gets wider, and the others move aside
        const float buttonWidth = GetNarrowWidth() * (isSelected ? selectedWidthFactor : 1);
        changes.push_back(elements[i]->ResizeAndMove(buttonWidth, time, GetCenter(i)));
        changes.push_back(elements[i]->SetSelected(isSelected, time));
    }
    const Ref<float> pagePosition([this] { return position; }, [this](float value) { ShowPosition(value); });
    changes.push_back(Commands::ChangeTo(pagePosition, static_cast<float>(index), time, Ease::OutPolynomial(4)));
    const auto finish = [this] {
        ShowPosition(static_cast<float>(selectedIndex));
        buttonBlock.reset();
    };
    // Try() catches errors in the animation. Without it, finish() might never run, and the buttons would stay blocked.
    pageChangeQueue = CommandQueue().Enqueue(Commands::Try(Commands::Parallel(std::move(changes))), Commands::Do(finish));
}

// --- Swipes

// Called while the player moves a finger over the screen. If it moves sideways, drags the pages of the menu, so that the player can
// change to the next one.
void BottomUi::OnDragged(const Zuzivaz::DragEventArgs& e) {
    if (e.direction != Zuzivaz::DragDirection::Horizontal) return;
    if (e.phase == DragPhase::Started) StartDrag();
    if (!isDragging) return;   // the menu was hidden during the drag
    if (e.phase != DragPhase::Ended) return ChangeDrag(e.amount);
    // A tutorial that starts during a drag ends the drag. Don't change the page then, because the tutorial needs the current one.
    const bool wasEndedByTutorial = FTUEManager::GetInstance()->IsRunning();   // no drag can start during a tutorial
    if (wasEndedByTutorial) dragAmount = 0;
    EndDrag();
}

// Starts a drag. If a page change is running, stops it, and the drag begins where the pages are now.
void BottomUi::StartDrag() {
    pageChangeQueue = CommandQueue();
    buttonBlock.reset();   // buttons only had to wait for the page change
    isDragging = true;
    dragStarted = Engine::Clock::GetUnscaledTime();
    dragStart = position;
    dragAmount = 0;
}

// Called while the player drags the pages of the menu sideways. `amount` is how far the finger has moved in this frame. It is
// negative for a movement to the left, which leads to the next page. Beyond the first or last page, the pages follow more and more
// slowly.
void BottomUi::ChangeDrag(float amount) {
    const bool isBeyondLastPage = selectedIndex == GetLastIndex() && dragAmount < 0 && amount < 0;
    const bool isBeyondFirstPage = selectedIndex == 0 && dragAmount > 0 && amount > 0;
    const float distance = std::abs(dragAmount);
    if ((isBeyondLastPage || isBeyondFirstPage) && distance > swipeThreshold) amount *= swipeThreshold / distance;
    dragAmount = std::clamp(dragAmount + amount, -width, width);
}

// Called when the player has dragged the pages of the menu sideways, and lifts the finger. After a long drag, the next page slides
// into view. After a short one, the current page slides back.
void BottomUi::EndDrag() {
    isDragging = false;
    const bool isQuickSwipe = Engine::Clock::GetUnscaledTime() - dragStarted < swipeTimeThreshold;
    const float necessaryDistance = isQuickSwipe ? swipeThreshold : dragThreshold;   // a quick swipe can be shorter
    const bool isFarEnough = std::abs(dragAmount) > necessaryDistance;
    int target = selectedIndex;
    if (isFarEnough) target += dragAmount < 0 ? 1 : -1;   // a drag to the left shows the page on the right
    // The pages follow the finger a little later. So they may still be out of place, even if the finger is back where it started.
    const bool areOutOfPlace = !IsAtRest();
    if (dragAmount != 0 || areOutOfPlace) MoveToPage(std::clamp(target, 0, GetLastIndex()), selectionTime);
}

}  // namespace Corvex
