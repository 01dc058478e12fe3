#include "game/events/pass/BPStageUI.h"

#include "engine/graphics/Camera.h"
#include "engine/graphics/Screen.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/events/BattlePassManager.h"
#include "game/events/pass/PopupBattlePassPage.h"
#include "game/foundation/commands/Commands.h"
#include "game/popups/framework/PopupManager.h"
#include "game/words/SoundEffectType.h"

namespace Corvex {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;

REGISTER_COMPONENT(BPStageUI)

void BPStageUI::Describe(Engine::Fields& fields) {
    AUTHORED(fields, levelText, smallRailDown, iconSelector, animator, freeButtonUI, paidButtonUI);
}

void BPStageUI::InitUI(int newLevel, Zuzivaz::PopupBattlePassPage& newPage) {
    level = newLevel;
    page = &newPage;
    GetObject().SetName(fmt::format("Stage{}", level));
    levelText->SetText(fmt::to_string(level));
    UpdateUI();
}

void BPStageUI::ShowProgress(bool isReached) {
    iconSelector->SetIcon(level, isReached);
    freeButtonUI->SetProgress(isReached);
    paidButtonUI->SetProgress(isReached && BattlePassManager::GetInstance()->IsGolden());
}

void BPStageUI::UpdateUI() {
    if (level < 0) return;
    const auto pass = BattlePassManager::GetInstance();
    const int seenLevel = pass->GetLastLevelInPage();
    smallRailDown->SetActive(level == pass->GetBPMaxLevel());
    ShowProgress(level <= std::min(pass->GetCurrentLevel(), seenLevel));
    if (seenLevel < level && level <= pass->GetCurrentLevel()) page->GetAnimationControl()->AddNewUnlockedStage(*this);
    freeButtonUI->InitUI(level, false, seenLevel, page.Get());
    paidButtonUI->InitUI(level, true, seenLevel, page.Get());
}

CommandEnumerator BPStageUI::PlayUnlockStageAnimation() {
    const auto pass = BattlePassManager::GetInstance();
    animator->Play("StageLevelUp");
    iconSelector->SetIcon(level, true);
    co_yield Commands::PlayAudio(SoundEffectType::BattlePass_LevelUp, 1, 1);
    co_yield Commands::WaitForSeconds(0.5);
    co_yield Commands::Parallel(freeButtonUI->PlayFillProgressBarAnimation(),
                                pass->IsGolden() ? paidButtonUI->PlayFillProgressBarAnimation() : Commands::None());
    for (const auto& reward : {freeButtonUI, paidButtonUI}) {
        reward->InitUI(level, reward == paidButtonUI, pass->GetCurrentLevel());
        if (reward == freeButtonUI || pass->IsGolden()) reward->PlayRewardUnlockAnimation();
    }
}

// --- Hiding stages outside the screen

void BPStageUI::SetButtonActive(bool active) {
    for (const Engine::Component* part :
         std::initializer_list<Engine::Component*>{freeButtonUI.Get(), paidButtonUI.Get(), iconSelector.Get()}) {
        part->GetObject().SetActive(active);
    }
}

void BPStageUI::OnLateUpdate() {
    const auto revision = GetTransform().GetRevision();
    if (std::exchange(seenRevision, revision) == revision) return;
    const auto& camera = Popup::PopupManager::GetInstance().GetPopupCamera();
    const float y = camera->WorldToScreen(GetTransform().GetPosition()).y;
    const bool isVisible = -safeHight < y && y < Engine::Screen::GetSize().y + safeHight;
    if (std::exchange(isInView, isVisible) != isVisible) SetButtonActive(isVisible);
}

}  // namespace Corvex
