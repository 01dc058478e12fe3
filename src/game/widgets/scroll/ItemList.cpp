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
constexpr float maxVolumeDrag = 200;
constexpr float endTolerance = 20;

void SetCG(const Engine::Handle<Engine::CanvasGroup>& group, bool active) {
    if (!group) return;
    group->alpha = active ? 1 : 0;
    group->isInteractable = group->blocksRaycasts = active;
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

void ScrollView::ResizeContent(bool immediately) {
    scrollQueue = {};
    const float before = itemAnchor->GetSizeDelta().y;
    const float view = itemAnchor->GetParent()->GetSize().y;
    const float height = std::max(currentItemOffsetY + additionalOffsetY + finalOffsetY, view);
    TransformExtension::SetSizeDeltaY(*itemAnchor, height);
    if (immediately) TransformExtension::SetAnchorY(*itemAnchor, itemAnchor->GetAnchoredPosition().y + height - before);
}

// --- Scrolling

void ScrollView::ScrollToTop() { TransformExtension::SetAnchorY(*itemAnchor, 0); }

float ScrollView::GetEnd() const { return itemAnchor->GetSize().y - itemAnchor->GetParent()->GetSize().y; }
bool ScrollView::IsAtEnd() const { return itemAnchor->GetAnchoredPosition().y > GetEnd() - endTolerance; }

void ScrollView::ScrollToEnd(bool immediately) {
    scrollQueue = {};
    const float end = GetEnd();
    if (end <= 0) return;
    if (immediately) return TransformExtension::SetAnchorY(*itemAnchor, end);
    const auto place = CommandLibrary::RectTransformExtensions::ToAnchorRef(itemAnchor);
    scrollQueue.Enqueue(
        Commands::ChangeTo(place, {itemAnchor->GetAnchoredPosition().x, end}, scrollSeconds, Ease::InOutSin()));
}

void ScrollView::OnBeginDrag(const Engine::PointerEvent& event) {
    scrollQueue = {};   // stops the animation
    AudioController::GetInstance().PlayAudio(SoundEffectType::ClubsScroll, 1, 0,
                                             std::min(std::abs(event.touch.delta.y) / maxVolumeDrag, 1.0f));
}

void ScrollView::OnLateUpdate() {
    if (scrollQueue.Any()) scrollQueue.Update(Engine::Clock::GetDelta());
    CheckAndLockItemPosition();
}

// --- The player's own row

void ScrollView::Lock(Engine::Component& row, Engine::Component& copy) {
    SetCG(lockedObjectInListCanvasGroup, true);
    lockedItem = copy;
    lockedObjectInList = row.GetTransform();
    lockedObjectInListCanvasGroup = row.GetComponent<Engine::CanvasGroup>();
}

void ScrollView::InsetLockingArea(float rowHeight) {
    Extension::RectTransformExtensions::SetTopAnchor(*lockingRectTransform, rowHeight + baseOffsetY);
    Extension::RectTransformExtensions::SetBottomAnchor(*lockingRectTransform, rowHeight + finalOffsetY);
}

void ScrollView::CheckAndLockItemPosition() {
    if (!lockedItem || !lockedObjectInList) return;
    const bool isSeen = Extension::RectTransformExtensions::Overlaps(*lockingRectTransform, *lockedObjectInList);
    lockedItem->GetObject().SetActive(!isSeen);
    SetCG(lockedObjectInListCanvasGroup, isSeen);

    Engine::RectTransform& copy = lockedItem->GetTransform();
    const bool isAbove = lockedObjectInList->GetLocalPosition().y + itemAnchor->GetLocalPosition().y > 0;
    if (ledge) ledge->SetActive(!isSeen && !isAbove);
    const float edge = isAbove ? 1 : 0;
    copy.SetAnchors({copy.GetAnchorMin().x, edge}, {copy.GetAnchorMax().x, edge});   // keeps the row's width
    copy.SetPivot({0.5f, edge});
    copy.SetAnchoredPosition({copy.GetAnchoredPosition().x, isAbove ? -baseOffsetY : finalOffsetY});
}

void ScrollView::Clear() {
    SetCG(lockedObjectInListCanvasGroup, true);
    if (lockedItem) lockedItem->GetObject().Destroy();
    if (ledge) ledge->SetActive(false);
    lockedItem = nullptr;
    lockedObjectInList = nullptr;
    lockedObjectInListCanvasGroup = nullptr;
}

}  // namespace Corvex::UI
