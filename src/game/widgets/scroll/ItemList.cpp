#include "game/widgets/scroll/ItemList.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/ScrollView.h"
#include "game/audio/AudioController.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/commands/references/RectTransformExtensions.h"
#include "game/foundation/logging/Assert.h"
#include "game/foundation/scene/RectExtensions.h"
#include "game/foundation/scene/TransformExtension.h"

namespace Corvex::UI {

using Assertions::Assert;
using CommandLibrary::Commands;
using CommandLibrary::Ease;
using Engine::Vector2;
using Extension::TransformExtension;

REGISTER_COMPONENT_AS(ItemList, ScrollView)

namespace {

constexpr double scrollSeconds = 1;
constexpr float dragForFullVolume = 200;   // pixels in one frame; slower drags sound quieter
constexpr float endTolerance = 20;

// Invisible rows keep their place in the list.
void SetVisible(const Engine::Handle<Engine::CanvasGroup>& group, bool isVisible) {
    if (!group) return;
    group->alpha = isVisible ? 1 : 0;
    group->isInteractable = group->blocksRaycasts = isVisible;
}

}  // namespace

void ScrollView::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, itemAnchor, lockingRectTransform, ledge, baseOffsetY, additionalOffsetY, finalOffsetY,
                perItemAddtionalOffsetY);
}

void ScrollView::OnCreate() {
    Assert::IsNotNull(itemAnchor, "itemAnchor != null");
    Assert::IsNotNull(lockingRectTransform, "lockingRectTransform != null");
    ResetCurrentOffset();
}

// --- Rows

void ScrollView::SetItemPosition(Engine::RectTransform& view) {
    view.SetAnchoredPosition({0, -currentItemOffsetY});
    currentItemOffsetY += view.GetSizeDelta().y + perItemAddtionalOffsetY;
}

// Called when rows were added to the list or removed from it. Adapts the height of the area that the player can scroll. New rows at
// the top would push the visible rows down. With `keepRowsInPlace`, the list scrolls by the same height, so that they don't move.
void ScrollView::ResizeContent(bool keepRowsInPlace) {
    scrollQueue = {};   // stops the scrolling that an earlier call of ScrollToEnd() has started
    const float oldHeight = itemAnchor->GetSizeDelta().y;
    const float visibleHeight = itemAnchor->GetParent()->GetSize().y;
    const float endOfLastRow = currentItemOffsetY;
    const float neededHeight = endOfLastRow + additionalOffsetY + finalOffsetY;   // with extra space and a margin below the rows
    const float newHeight = std::max(neededHeight, visibleHeight);
    TransformExtension::SetSizeDeltaY(*itemAnchor, newHeight);
    if (!keepRowsInPlace) return;
    TransformExtension::SetAnchorY(*itemAnchor, itemAnchor->GetAnchoredPosition().y + newHeight - oldHeight);
}

// --- Scrolling

void ScrollView::ScrollToTop() {
    GetComponent<Engine::ScrollView>()->StopMovement();   // it may still glide after a swipe
    TransformExtension::SetAnchorY(*itemAnchor, 0);
}

float ScrollView::GetEnd() const { return itemAnchor->GetSize().y - itemAnchor->GetParent()->GetSize().y; }
bool ScrollView::IsAtEnd() const {
    const bool isOnItsWay = scrollQueue.Any();   // only ScrollToEnd() uses the queue
    return isOnItsWay || itemAnchor->GetAnchoredPosition().y > GetEnd() - endTolerance;
}

// Scrolls the list down to its last row.
void ScrollView::ScrollToEnd(bool immediately) {
    GetComponent<Engine::ScrollView>()->StopMovement();   // it may still glide after a swipe
    scrollQueue = {};   // stops the scrolling that an earlier call has started
    const float end = GetEnd();
    const bool isEverythingVisible = end <= 0;
    if (isEverythingVisible) return;
    if (immediately) return TransformExtension::SetAnchorY(*itemAnchor, end);
    const auto position = CommandLibrary::RectTransformExtensions::ToAnchorRef(itemAnchor);
    const Vector2 positionAtEnd = {itemAnchor->GetAnchoredPosition().x, end};
    scrollQueue.Enqueue(Commands::ChangeTo(position, positionAtEnd, scrollSeconds, Ease::InOutSin()));
}

void ScrollView::OnBeginDrag(const Engine::PointerEvent& event) {
    scrollQueue = {};   // stops the animation
    const float volume = std::min(std::abs(event.touch.delta.y) / dragForFullVolume, 1.0f);
    AudioController::GetInstance().PlayAudio(SoundEffectType::ClubsScroll, /*pitch=*/1, /*index=*/0, volume);
}

void ScrollView::OnLateUpdate() {
    if (scrollQueue.Any()) scrollQueue.Update(Engine::Clock::GetDelta());
    UpdatePinnedCopy();
}

// --- The player's own row

// Remembers the player's own row, and a copy of it. UpdatePinnedCopy() shows the copy while the row itself is out of sight.
void ScrollView::PinRow(Engine::Component& row, Engine::Component& copy) {
    SetVisible(ownRowGroup, true);   // another row may have been the player's
    pinnedCopy = copy;
    ownRow = row.GetTransform();
    ownRowGroup = row.GetComponent<Engine::CanvasGroup>();
}

void ScrollView::SetAreaWhereRowIsVisible(float rowHeight) {
    Extension::RectTransformExtensions::SetTopAnchor(*lockingRectTransform, rowHeight + baseOffsetY);
    Extension::RectTransformExtensions::SetBottomAnchor(*lockingRectTransform, rowHeight + finalOffsetY);
}

// In a ranking, players can always see their own row: while it is scrolled out of sight, a copy of it (`pinnedCopy`) stays at the
// nearest edge of the list. Called in each frame.
void ScrollView::UpdatePinnedCopy() {
    if (!pinnedCopy || !ownRow) return;   // the player isn't in the list
    const bool isRowInSight = Extension::RectTransformExtensions::Overlaps(*lockingRectTransform, *ownRow);
    pinnedCopy->GetObject().SetActive(!isRowInSight);
    SetVisible(ownRowGroup, isRowInSight);

    const float rowY = ownRow->GetLocalPosition().y + itemAnchor->GetLocalPosition().y;   // 0 is the middle of the visible part
    const bool isAtTop = rowY > 0;
    if (ledge) ledge->SetActive(!isRowInSight && !isAtTop);   // a strip that hides the rows below the copy
    MoveCopyToEdge(isAtTop);
}

// Places the copy of the player's row at the upper or lower edge of the list.
void ScrollView::MoveCopyToEdge(bool isAtTop) {
    Engine::RectTransform& copy = pinnedCopy->GetTransform();
    const float edge = isAtTop ? 1 : 0;   // anchors and pivots are shares of the height, from the bottom to the top
    copy.SetAnchors({copy.GetAnchorMin().x, edge}, {copy.GetAnchorMax().x, edge});
    copy.SetPivot({0.5f, edge});
    const float marginAbove = baseOffsetY, marginBelow = finalOffsetY;   // the list also has these margins around its rows
    copy.SetAnchoredPosition({copy.GetAnchoredPosition().x, isAtTop ? -marginAbove : marginBelow});
}

// Removes the copy of the player's own row, and shows the row itself again. Other rows stay.
void ScrollView::RemovePinnedCopy() {
    SetVisible(ownRowGroup, true);
    if (pinnedCopy) pinnedCopy->GetObject().Destroy();
    if (ledge) ledge->SetActive(false);   // the strip below the copy
    pinnedCopy = nullptr;
    ownRow = nullptr;
    ownRowGroup = nullptr;
}

}  // namespace Corvex::UI
