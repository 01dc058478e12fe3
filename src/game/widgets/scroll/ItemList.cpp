#include "game/widgets/scroll/ItemList.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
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
    AUTHORED(fields, itemAnchor, lockingRectTransform, ledge, baseOffsetY, additionalOffsetY, finalOffsetY,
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

// Adapts the height of the content to its rows. If rows were added at the top, the visible rows would jump down: keepRowsInPlace
// scrolls by the same height, so that they stay where they are.
void ScrollView::ResizeContent(bool keepRowsInPlace) {
    scrollQueue = {};   // stops the animation
    const float oldHeight = itemAnchor->GetSizeDelta().y;
    const float visibleHeight = itemAnchor->GetParent()->GetSize().y;
    // The last row ends at currentItemOffsetY. The other two offsets are the space below it.
    const float newHeight = std::max(currentItemOffsetY + additionalOffsetY + finalOffsetY, visibleHeight);
    TransformExtension::SetSizeDeltaY(*itemAnchor, newHeight);
    if (!keepRowsInPlace) return;
    TransformExtension::SetAnchorY(*itemAnchor, itemAnchor->GetAnchoredPosition().y + newHeight - oldHeight);
}

// --- Scrolling

void ScrollView::ScrollToTop() { TransformExtension::SetAnchorY(*itemAnchor, 0); }

float ScrollView::GetEnd() const { return itemAnchor->GetSize().y - itemAnchor->GetParent()->GetSize().y; }
bool ScrollView::IsAtEnd() const { return itemAnchor->GetAnchoredPosition().y > GetEnd() - endTolerance; }

// Scrolls down to the last row.
void ScrollView::ScrollToEnd(bool immediately) {
    scrollQueue = {};   // stops the animation
    const float end = GetEnd();
    if (end <= 0) return;   // all rows are visible
    if (immediately) return TransformExtension::SetAnchorY(*itemAnchor, end);
    const auto place = CommandLibrary::RectTransformExtensions::ToAnchorRef(itemAnchor);
    scrollQueue.Enqueue(
        Commands::ChangeTo(place, {itemAnchor->GetAnchoredPosition().x, end}, scrollSeconds, Ease::InOutSin()));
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

// Keeps the player's own row visible: while it is scrolled out of sight, a copy of it sticks to the nearest edge of the list.
void ScrollView::UpdatePinnedCopy() {
    if (!pinnedCopy || !ownRow) return;
    const bool isRowInSight = Extension::RectTransformExtensions::Overlaps(*lockingRectTransform, *ownRow);
    pinnedCopy->GetObject().SetActive(!isRowInSight);
    SetVisible(ownRowGroup, isRowInSight);

    Engine::RectTransform& copy = pinnedCopy->GetTransform();
    const float rowY = ownRow->GetLocalPosition().y + itemAnchor->GetLocalPosition().y;   // 0 is the middle of the visible part
    const bool isAbove = rowY > 0;
    if (ledge) ledge->SetActive(!isRowInSight && !isAbove);   // a strip that hides the rows below the copy
    const float edge = isAbove ? 1 : 0;                       // 1 is the upper edge of the list
    copy.SetAnchors({copy.GetAnchorMin().x, edge}, {copy.GetAnchorMax().x, edge});   // keeps the row's width
    copy.SetPivot({0.5f, edge});
    // `baseOffsetY` is the distance from the upper edge, and `finalOffsetY` from the lower one.
    copy.SetAnchoredPosition({copy.GetAnchoredPosition().x, isAbove ? -baseOffsetY : finalOffsetY});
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
