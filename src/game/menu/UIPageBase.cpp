#include "game/menu/UIPageBase.h"

#include "engine/scene/Fields.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/widgets/layout/CanvasScalerInitializer.h"

namespace Corvex {

using Zuzivaz::CanvasScalerInitializer;

void UIPageBase::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, canvasGroup, scrollContent, scrollView, blockObject, blockText);
}

// Locks the page if the player hasn't reached the level that it needs. `blockObject` covers the locked page, and `scrollContent` is
// what it hides.
void UIPageBase::OnStart() {
    StartRoutine(Zuzivaz::ResizeInNextFrame(*this));   // the size of the screen isn't measured before
    if (!blockObject) return;
    const bool isLocked = !IsReached();
    blockObject->SetActive(isLocked);
    if (!isLocked) return;
    GetPlayer().ProgressChanged().Add(this, &UIPageBase::OnProgressChanged);
    if (scrollContent) scrollContent->GetObject().SetActive(false);
    if (blockText) blockText->SetText(GetBlockText());
}

bool UIPageBase::IsReached() const {
    return GetPlayer().GetProgress().GetCurrentLevelNumber() >= GetMinAbsLevel();
}

// Unlocks the page as soon as the player has reached the level that it needs.
void UIPageBase::OnProgressChanged(const SettingTexts&) {
    if (!IsReached()) return;
    GetPlayer().ProgressChanged().Remove(this, &UIPageBase::OnProgressChanged);
    blockObject->SetActive(false);   // it covers the page as long as that is locked
    if (scrollContent) scrollContent->GetObject().SetActive(true);
}

void UIPageBase::SetShown(bool isShown) {
    canvasGroup->alpha = isShown ? 1 : 0;
    canvasGroup->blocksRaycasts = isShown;
}

void UIPageBase::SetWidth(float newWidth) {
    width = newWidth;
    GetTransform().SetWidth(width);
    OnWidthChanged();
}

// Called once, when the sizes of the phone's notch and system bar are known. The page covers the whole screen, but its content lies
// between the notch and the menu's bar. On narrow screens, BottomUi has moved that above the system bar.
void UIPageBase::ResizeUI() {
    if (!scrollView) return;
    const float systemBar = CanvasScalerInitializer::IsScreenNarrow() ? CanvasScalerInitializer::GetBottomOffset() : 0;
    scrollView->SetOffsets(scrollView->GetOffsetMin() + Engine::Vector2(0, systemBar),
                           scrollView->GetOffsetMax() - Engine::Vector2(0, CanvasScalerInitializer::GetTopOffset()));
}

}  // namespace Corvex
