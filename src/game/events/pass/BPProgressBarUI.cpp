#include "game/events/pass/BPProgressBarUI.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/events/BattlePassManager.h"
#include "game/foundation/commands/Commands.h"
#include "game/words/SoundEffectType.h"

namespace Corvex {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;

REGISTER_COMPONENT(BPProgressBarUI)

namespace {

constexpr int flashesOfHit = 4, starsOfHit = 80;
constexpr double pauseBetweenLevels = 0.5;

BattlePassManager& GetPass() { return *BattlePassManager::GetInstance(); }

}  // namespace

void BPProgressBarUI::Describe(Engine::Fields& fields) {
    AUTHORED(fields, progressType, root, progressImg, progressText, levelText, addAmountText, iconSelector, tokenParticleStar,
             tokenParticleFlash, animator, holdAtFullProgress, fillSpeed, fillTimeslot, delay);
}

void BPProgressBarUI::OnEnable() {
    const bool isRunning = GetPass().GetBPState() == BattlePassState::InCurrentBattlePass;
    root->SetActive(isRunning);
    if (!isRunning) return;
    if (progressType == ProgressType::ShowIncreaseAnimationInPage) return ShowProgressBeforeAnimation();
    if (addAmountText) addAmountText->SetText("");
    if (progressType == ProgressType::ShowCurrentProgress) {
        return ShowStanding({GetPass().GetCurrentLevel(), GetPass().GetColletedPoints()});
    }
    Commands::RunOn(ShowLastGain(), *this);
}

CommandEnumerator BPProgressBarUI::ShowLastGain() {
    ShowStanding(GetStart());
    progressImg->SetFillAmount(targetFillAmount);
    co_yield Commands::WaitForSecondsSafe(delay);
    co_yield UpdateProgressAnimation();
    GetPass().UpdateLastStateOfProgressBar(ProgressType::ShowIncreaseAnimationInGame);
}

// --- Showing the progress

void BPProgressBarUI::ShowProgressBeforeAnimation() {
    if (progressType != ProgressType::ShowIncreaseAnimationInPage) return;
    ShowStanding(GetStart());
    progressImg->SetFillAmount(targetFillAmount);
}

void BPProgressBarUI::ShowStanding(Standing standing) {
    UpdateProgressUI(standing.points, GetPass().GetPointsRequired(standing.level), standing.level);
}

void BPProgressBarUI::UpdateProgressUI(int point, int maxPoint, int level) {
    const bool isLast = maxPoint < 1;
    progressText->GetObject().SetActive(!isLast);
    if (!isLast) progressText->SetText(fmt::format("{} / {}", point, maxPoint));
    targetFillAmount = isLast ? 1 : static_cast<float>(point) / static_cast<float>(maxPoint);
    levelText->SetText(fmt::to_string(isLast ? level : level + 1));   // the stage that the player reaches when the bar is full
    if (!isLast && animator && progressType == ProgressType::ShowIncreaseAnimationInGame) animator->Play("ProgressBarTokenJump");
    if (iconSelector) iconSelector->SetIcon(level, true);
}

void BPProgressBarUI::OnUpdate() {
    const float step = fillSpeed * static_cast<float>(Engine::Clock::GetDelta()), fill = progressImg->GetFillAmount();
    progressImg->SetFillAmount(fill < targetFillAmount - step ? fill + step : targetFillAmount);
}

void BPProgressBarUI::PlayTokenHitAnimation() {
    if (animator) animator->Play("ProgressBarHitToken");
    if (tokenParticleFlash) tokenParticleFlash->Emit(flashesOfHit);
    if (tokenParticleStar) tokenParticleStar->Emit(starsOfHit);
}

// --- Counting up new points

BPProgressBarUI::Standing BPProgressBarUI::GetStart() const {
    if (progressType == ProgressType::ShowIncreaseAnimationInGame) {
        return {GetPass().GetLastLevelInGame(), GetPass().GetLastPointInGame()};
    }
    return {GetPass().GetLastLevelInPage(), GetPass().GetLastPointInPage()};
}

void BPProgressBarUI::ShowAddedPoints() {
    if (addAmountText && progressType == ProgressType::ShowIncreaseAnimationInGame) {
        addAmountText->SetText(fmt::format("+{}", addedPoints));
    }
}

CommandEnumerator BPProgressBarUI::CountTo(Standing& standing, int goal) {
    while (standing.points < goal) {
        co_yield Commands::WaitForSeconds(fillTimeslot);
        ++standing.points;
        ++addedPoints;
        ShowStanding(standing);
        ShowAddedPoints();
    }
}

CommandEnumerator BPProgressBarUI::UpdateProgressAnimation() {
    const int last = GetPass().GetBPMaxLevel(), level = std::min(GetPass().GetCurrentLevel(), last);
    Standing standing = GetStart();
    const bool hasNothingToShow = progressType == ProgressType::ShowIncreaseAnimationInGame && standing.level >= last;
    root->SetActive(!hasNothingToShow);
    if (hasNothingToShow || progressType == ProgressType::ShowCurrentProgress) co_return;
    ShowStanding(standing);
    progressImg->SetFillAmount(targetFillAmount);
    addedPoints = 0;

    while (standing.level < level) {
        co_yield CountTo(standing, GetPass().GetPointsRequired(standing.level));
        if (animator) animator->Play("ProgressBarLevelUp");
        co_yield Commands::PlayAudio(SoundEffectType::BattlePass_LevelUp);
        standing = {standing.level + 1, 0};
        if (!holdAtFullProgress) {
            UpdateProgressUI(0, GetPass().GetPointsRequired(standing.level), std::min(standing.level, last - 1));
        }
        ShowAddedPoints();
        co_yield Commands::WaitForSeconds(pauseBetweenLevels);
    }
    if (level == last) co_return ShowStanding({last, 0});
    co_yield CountTo(standing, GetPass().GetColletedPoints());
}

}  // namespace Corvex
