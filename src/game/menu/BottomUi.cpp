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
    AUTHORED(fields, elements, pages, selectionHighlight, dragDetector, dragThreshold, swipeThreshold,
             swipeTimeThreshold);
}

void BottomUi::OnCreate() {
    instance = this;
    selectedIndex = notifiedIndex = GetLastIndex() / 2;
    position = static_cast<float>(selectedIndex);
    for (std::size_t i = 0; i < elements.size(); ++i) {
        elements[i]->GetButton()->clicked.Add(*this, [this, i] { SelectElement(static_cast<int>(i)); });
    }
    LogContextHandler::sources.page = [bar = instance]() -> std::optional<std::string> {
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
    buttonHold.reset();
}

void BottomUi::OnUpdate() {
    if (width != 0 && width != GetWholeWidth()) ResizeUI();   // the player has resized the window
    if (isDragging) {
        const float target = dragStart - dragAmount / width;   // the page follows the finger
        // The distance to `target` shrinks by a third in 1/60 second.
        const double remaining = std::pow(2 / 3.0, Engine::Clock::GetUnscaledDelta() * 60);
        ShowPosition(target + (position - target) * static_cast<float>(remaining));
    }
    pageChangeQueue.Update(Engine::Clock::GetDelta());
    if (IsAtRest() && notifiedIndex != selectedIndex) NotifyPages();
}

void BottomUi::NotifyPages() {
    const int previous = std::exchange(notifiedIndex, selectedIndex);
    pages[notifiedIndex]->OnScreenScrolledIn();
    pages[previous]->OnScreenScrolledOut();
}

// --- Places

void BottomUi::ResizeUI() {
    width = GetWholeWidth();
    for (const auto& page : pages) page->SetWidth(width);
    if (CanvasScalerInitializer::HasAbnormRes()) {
        const Engine::Vector2 place = {GetTransform().GetAnchoredPosition().x, CanvasScalerInitializer::GetBottomOffset()};
        const auto transition = GetComponentInParent<Zuzivaz::InterfaceTransition>();   // the bar may be out of view at the moment
        transition ? transition->UpdateTransition(GetTransform(), place) : GetTransform().SetAnchoredPosition(place);
    }
    ShowSelection();
}

float BottomUi::GetCenter(int index) const {
    const float place = static_cast<float>(index) + (index < selectedIndex ? 0.5f : index == selectedIndex ? 0.75f : 1.0f);
    return GetNarrowWidth() * place - width / 2;
}

void BottomUi::ShowPosition(float newPosition) {
    position = newPosition;
    for (std::size_t i = 0; i < pages.size(); ++i) {
        Engine::RectTransform& page = pages[i]->GetTransform();
        const float distance = static_cast<float>(i) - position;
        page.SetAnchoredPosition({width * distance, page.GetAnchoredPosition().y});
        pages[i]->SetShown(std::abs(distance) < 1);
    }
    selectionHighlight->SetAnchoredPosition({GetNarrowWidth() * (position + 0.75f) - width / 2,
                                             selectionHighlight->GetAnchoredPosition().y});
}

// Shows the selected page without an animation. This stops a running page change, whose target may be wrong after the
// window was resized.
void BottomUi::ShowSelection() {
    pageChangeQueue = CommandQueue();
    buttonHold.reset();
    for (int i = 0; i <= GetLastIndex(); ++i) {
        BottomUiElement& element = *elements[i];
        const bool isSelected = i == selectedIndex;
        element.SetBaseWidth(GetNarrowWidth() * (isSelected ? 1.5f : 1));
        element.SetSelected(isSelected);
        element.GetTransform().SetAnchoredPosition({GetCenter(i), element.GetTransform().GetAnchoredPosition().y});
    }
    selectionHighlight->SetWidth(GetNarrowWidth() * 1.5f);
    ShowPosition(static_cast<float>(selectedIndex));
}

// --- Changes of the page

CommandQueue BottomUi::SelectElement(int index, double time) {
    CommandQueue queue;
    if (DataFramework::Get<TriggerManager>()->IsShowingPopups()) return queue;
    const auto& lessons = *FTUEManager::GetInstance();
    const bool showsStore = lessons.IsRunningFTUE<SpinFTUE>() || lessons.IsRunningFTUE<RewardedVideoFTUE>();
    if (showsStore && GetStore()) GetStore()->SetScrollValue(99999);   // these lessons use an item at the end of the shop
    if (index == selectedIndex || index < 0 || index > GetLastIndex()) return queue;
    // Block buttons until the page has changed. The bar's own buttons still work, except during a lesson.
    const bool isLessonRunning = lessons.IsRunning();
    if (!buttonHold) buttonHold.emplace(isLessonRunning ? UI::ButtonTag::None : UI::ButtonTag::MenuBar);
    Select(index, time);
    return queue.Enqueue(Commands::WaitWhile([self = Engine::Handle(this)] {
        return self && self->IsActiveAndEnabled() && !self->IsAtRest();
    }));
}

// Opens the shop if the player taps a counter in the menu. Counters in levels and popups raise the same event, but don't
// open the shop here.
void BottomUi::OnCounterTapped(ShopFocus focus) {
    if (IsActiveAndEnabled() && !Popup::PopupManager::GetInstance().HasOpenPu()) ShowStore(focus);
}

PageStore* BottomUi::GetStore() const {
    const int index = GetIndex<PageStore>();
    return index < 0 ? nullptr : dynamic_cast<PageStore*>(pages[index].Get());
}

void BottomUi::ShowStore(ShopFocus focus) {
    if (GetStore()) GetStore()->FocusOn(focus);
    SelectElement(GetIndex<PageStore>());
}

void BottomUi::Select(int index, double time) {
    if (std::exchange(selectedIndex, index) != index) Attention::Drop();
    CommandList changes;
    for (int i = 0; i <= GetLastIndex(); ++i) {
        const bool isSelected = i == selectedIndex;
        changes.push_back(elements[i]->SetSize(GetNarrowWidth() * (isSelected ? 1.5f : 1), time, GetCenter(i)));
        changes.push_back(elements[i]->SetSelected(isSelected, time));
    }
    const Ref<float> place([this] { return position; }, [this](float value) { ShowPosition(value); });
    changes.push_back(Commands::ChangeTo(place, static_cast<float>(index), time, Ease::OutPolynomial(4)));
    pageChangeQueue = CommandQueue().Enqueue(Commands::Try(Commands::Parallel(std::move(changes))),
                                             Commands::Do([this] {
                                                 ShowPosition(static_cast<float>(selectedIndex));
                                                 buttonHold.reset();
                                             }));
}

// --- Swipes

void BottomUi::OnDragged(const Zuzivaz::DragEventArgs& e) {
    if (e.direction != Zuzivaz::DragDirection::Horizontal) return;
    if (e.phase == DragPhase::Started) StartDrag();
    if (!isDragging) return;
    if (e.phase == DragPhase::Ended) {
        // If a lesson has started during the drag, stay on the current page, because the lesson needs it.
        if (FTUEManager::GetInstance()->IsRunning()) dragAmount = 0;
        EndDrag();
    } else {
        ChangeDrag(e.amount);
    }
}

void BottomUi::StartDrag() {
    pageChangeQueue = CommandQueue();
    buttonHold.reset();
    isDragging = true;
    dragStarted = Engine::Clock::GetUnscaledTime();
    dragStart = position;
    dragAmount = 0;
}

// If the player drags beyond the first or last page, the pages follow more and more slowly.
void BottomUi::ChangeDrag(float amount) {
    const bool isBeyond = (dragAmount < 0 && amount < 0 && selectedIndex == GetLastIndex()) ||
                          (dragAmount > 0 && amount > 0 && selectedIndex == 0);
    const float distance = std::abs(dragAmount);
    if (isBeyond && distance > swipeThreshold) amount *= swipeThreshold / distance;
    dragAmount = std::clamp(dragAmount + amount, -width, width);
}

// Swipes don't block buttons. So the player can use the new page before it has stopped moving.
void BottomUi::EndDrag() {
    isDragging = false;
    const bool isSwipe = Engine::Clock::GetUnscaledTime() - dragStarted < swipeTimeThreshold;
    const bool isFar = std::abs(dragAmount) > (isSwipe ? swipeThreshold : dragThreshold);
    const int target = selectedIndex + (!isFar ? 0 : dragAmount < 0 ? 1 : -1);
    const bool isMoved = dragAmount != 0 || !IsAtRest();
    if (isMoved) Select(std::clamp(target, 0, GetLastIndex()), selectionTime);
}

}  // namespace Corvex
