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
    LIST_FIELDS(fields, progressType, root, progressImg, progressText, levelText, addAmountText, iconSelector, tokenParticleStar,
                tokenParticleFlash, animator, holdAtFullProgress, fillSpeed, fillTimeslot, delay);
}

// The city pass is an event in which players collect points. Called when a bar with their progress appears. There are three
// kinds of such bars, and two of them animate new points.
void BPProgressBarUI::OnEnable() {
    const bool isRunning = GetPass().GetBPState() == BattlePassState::Running;
    // After the last level, the player gets no more points. So the bar that shows new points after a win is hidden.
    const bool hasNoNewPoints = progressType == ProgressType::ShowIncreaseAnimationInGame &&
                                GetLastShownProgress().level >= GetPass().GetBPMaxLevel();
    const bool isShown = isRunning && !hasNoNewPoints;
    root->SetActive(isShown);
    if (!isShown) return;
    // The bar on the page of the city pass begins with what the player has already seen. The page animates the new points later.
    if (progressType == ProgressType::ShowIncreaseAnimationInPage) return ShowProgressBeforeAnimation();
    if (addAmountText) addAmountText->SetText("");
    if (progressType == ProgressType::ShowCurrentProgress) {   // this bar has no animation
        return ShowProgress({.level = GetPass().GetCurrentLevel(), .points = GetPass().GetCollectedPoints()});
    }
    Commands::RunOn(CountUpLastLevel(), *this);   // the bar after a won level
}

// Counts up the points that the player has earned in the level they have just won, and remembers that the bar has shown them.
CommandEnumerator BPProgressBarUI::CountUpLastLevel() {
    ShowProgressAtOnce(GetLastShownProgress());
    co_yield Commands::WaitForSecondsIfAny(delay);   // accepts 0, unlike WaitForSeconds()
    co_yield UpdateProgressAnimation();
    GetPass().SaveShownProgress(ProgressType::ShowIncreaseAnimationInGame);
}

// --- Showing the progress

void BPProgressBarUI::ShowProgressBeforeAnimation() {
    if (progressType == ProgressType::ShowIncreaseAnimationInPage) ShowProgressAtOnce(GetLastShownProgress());
}

void BPProgressBarUI::ShowProgress(Progress progress) {
    UpdateProgressUI(progress.points, GetPass().GetPointsRequired(progress.level), progress.level);
}

// Shows the progress without filling the bar smoothly.
void BPProgressBarUI::ShowProgressAtOnce(Progress progress) {
    ShowProgress(progress);
    progressImg->SetFillAmount(targetFillAmount);
}

// In the city pass, players collect points, and get a gift at each stage. Updates the bar that shows their progress. `stage` is the
// last stage that they have reached. The bar is full when they have enough points for the next one.
void BPProgressBarUI::UpdateProgressUI(int points, int pointsForNextStage, int stage) {
    const bool isLastStage = pointsForNextStage < 1;   // no other stage follows, so the bar is always full
    progressText->GetObject().SetActive(!isLastStage);
    if (isLastStage) {
        targetFillAmount = 1;   // OnUpdate() fills the bar smoothly up to this share
        levelText->SetText(fmt::to_string(stage));
    } else {
        progressText->SetText(fmt::format("{} / {}", points, pointsForNextStage));
        targetFillAmount = static_cast<float>(points) / static_cast<float>(pointsForNextStage);
        levelText->SetText(fmt::to_string(stage + 1));   // the next stage, which the player reaches when the bar is full
        // After a won level, the bar counts up the new points, and the token beside it jumps with each of them.
        const bool isAfterLevel = progressType == ProgressType::ShowIncreaseAnimationInGame;
        if (animator && isAfterLevel) animator->Play("ProgressBarTokenJump");
    }
    if (iconSelector) iconSelector->SetIcon(stage, /*active=*/true);   // the icon of the reached stage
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

// Returns the stage and the points that this bar showed the last time. It animates the player's new points from there. The bar that
// appears after a won level ("InGame") and the bar on the page of the city pass have separate values.
BPProgressBarUI::Progress BPProgressBarUI::GetLastShownProgress() const {
    if (progressType == ProgressType::ShowIncreaseAnimationInGame) {
        return {.level = GetPass().GetLastLevelInGame(), .points = GetPass().GetLastPointInGame()};
    }
    return {.level = GetPass().GetLevelSeenOnPage(), .points = GetPass().GetPointsSeenOnPage()};
}

void BPProgressBarUI::ShowAddedPoints() {
    if (addAmountText && progressType == ProgressType::ShowIncreaseAnimationInGame) {
        addAmountText->SetText(fmt::format("+{}", addedPoints));
    }
}

// Adds points to `progress` one by one until there are `goal` points, and shows each of them.
CommandEnumerator BPProgressBarUI::CountPointsUpTo(Progress& progress, int goal) {
    while (progress.points < goal) {
        co_yield Commands::WaitForSeconds(fillTimeslot);
        ++progress.points;
        ++addedPoints;
        ShowProgress(progress);
        ShowAddedPoints();
    }
}

// The city pass is an event in which players collect points. When the bar is full, they reach the next level of the event. This
// function adds the points that they have won since they last saw the bar, one by one.
CommandEnumerator BPProgressBarUI::UpdateProgressAnimation() {
    const int lastLevel = GetPass().GetBPMaxLevel();
    const int reachedLevel = std::min(GetPass().GetCurrentLevel(), lastLevel);
    Progress progress = GetLastShownProgress();
    const bool hasNoAnimation = progressType == ProgressType::ShowCurrentProgress;   // always shows the current progress
    if (hasNoAnimation) co_return;
    ShowProgressAtOnce(progress);
    addedPoints = 0;   // CountPointsUpTo() adds the new points to this number, which is shown beside the bar

    while (progress.level < reachedLevel) {
        co_yield CountPointsUpTo(progress, GetPass().GetPointsRequired(progress.level));   // fills the bar
        if (animator) animator->Play("ProgressBarLevelUp");
        co_yield Commands::PlayAudio(SoundEffectType::BattlePass_LevelUp);
        progress = {.level = progress.level + 1, .points = 0};
        // Empty the bar for the next level. With holdAtFullProgress, it stays full until the next point is added.
        if (!holdAtFullProgress) ShowProgress(progress);
        ShowAddedPoints();
        co_yield Commands::WaitForSeconds(pauseBetweenLevels);
    }
    if (reachedLevel == lastLevel) co_return ShowProgress({.level = lastLevel, .points = 0});   // shows a full bar
    if (GetPass().GetCollectedPoints() == 0) ShowProgress(progress);   // the bar is still full, and no new point will empty it
    co_yield CountPointsUpTo(progress, GetPass().GetCollectedPoints());
}

}  // namespace Corvex
