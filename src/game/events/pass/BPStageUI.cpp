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

using CommandLibrary::CommandDelegate;
using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;

REGISTER_COMPONENT(BPStageUI)

void BPStageUI::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, levelText, iconSelector, animator, freeButtonUI, paidButtonUI);
    fields("smallRailDown", endOfPath);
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

// Shows a stage of the city pass, an event in which players collect points to reach one stage after another. If the player has
// reached this stage since they last opened the page, it still looks locked, and is unlocked later, with an animation.
void BPStageUI::UpdateUI() {
    if (level < 0) return;   // before InitUI()
    const auto pass = BattlePassManager::GetInstance();
    const int seenLevel = pass->GetLevelSeenOnPage();   // the last stage that the player has already seen unlocked
    const bool isReached = level <= pass->GetCurrentLevel(), isSeen = level <= seenLevel;
    endOfPath->SetActive(level == pass->GetBPMaxLevel());   // closes the path below the last stage
    ShowProgress(isReached && isSeen);
    if (isReached && !isSeen) page->GetAnimationControl()->AddNewUnlockedStage(*this);
    freeButtonUI->UpdateUI(level, /*isOnGoldenSide=*/false, seenLevel, page.Get());
    paidButtonUI->UpdateUI(level, /*isOnGoldenSide=*/true, seenLevel, page.Get());
}

// Shows that the player has reached this stage of the city pass, and can claim its rewards. On one side of the stage is a free
// reward. On the other side is a reward for players who have bought the golden ticket. It stays locked for everybody else.
CommandEnumerator BPStageUI::PlayUnlockStageAnimation() {
    const auto pass = BattlePassManager::GetInstance();
    animator->Play("StageLevelUp");
    iconSelector->SetIcon(level, /*active=*/true);
    co_yield Commands::PlayAudio(SoundEffectType::BattlePass_LevelUp, /*pitch=*/1, /*index=*/1);   // the progress bar plays sound 0
    co_yield Commands::WaitForSeconds(0.5);
    // The path through the stages is lit as far as the player has come. Now its light also reaches the rewards beside it.
    CommandDelegate lightUpPaidReward = Commands::None();
    if (pass->IsGolden()) lightUpPaidReward = paidButtonUI->LetLightReachReward();
    co_yield Commands::Parallel(freeButtonUI->LetLightReachReward(), std::move(lightUpPaidReward));
    freeButtonUI->UpdateUI(level, /*isOnGoldenSide=*/false, pass->GetCurrentLevel());
    freeButtonUI->PlayRewardUnlockAnimation();
    paidButtonUI->UpdateUI(level, /*isOnGoldenSide=*/true, pass->GetCurrentLevel());
    if (pass->IsGolden()) paidButtonUI->PlayRewardUnlockAnimation();
}

// --- Hiding stages outside the screen

// A stage hides its pictures while it is outside the screen, so that the game doesn't have to draw them.
void BPStageUI::SetPartsActive(bool active) {
    for (const Engine::Component* part :
         std::initializer_list<Engine::Component*>{freeButtonUI.Get(), paidButtonUI.Get(), iconSelector.Get()}) {
        part->GetObject().SetActive(active);
    }
}

// Hides the parts of this stage when the player scrolls it off the screen, and shows them again before it comes back.
void BPStageUI::OnLateUpdate() {
    const int revision = GetTransform().GetRevision();   // changes whenever the stage moves
    const bool hasMoved = revision != checkedRevision;
    if (!hasMoved) return;
    checkedRevision = revision;

    const auto& camera = Popup::PopupManager::GetInstance().GetPopupCamera();
    const float y = camera->WorldToScreen(GetTransform().GetPosition()).y;
    const bool wasInView = isInView;
    isInView = -visibleMargin < y && y < Engine::Screen::GetSize().y + visibleMargin;
    if (isInView != wasInView) SetPartsActive(isInView);
}

}  // namespace Corvex
