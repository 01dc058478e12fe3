#include "game/play/hud/GameUIManager.h"

#include <algorithm>

#include "engine/animation/Animator.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/Image.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/board/content/LevelData.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/logging/Assert.h"
#include "game/play/hud/ComboCounterView.h"
#include "game/play/hud/GoalUI.h"
#include "game/play/hud/PossibleMatchIndicator.h"
#include "game/play/hud/ScoreBehaviour.h"
#include "game/play/hud/TimeEffects.h"
#include "game/popups/rewards/GameUiSpinCurrency.h"
#include "game/widgets/layout/CanvasScalerInitializer.h"
#include "game/widgets/motion/InterfaceTransition.h"

namespace Corvex::Zuzivaz {

using Assertions::Assert;
using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using CommandLibrary::Ease;
using Engine::Handle;
using Engine::SceneObject;
using Engine::Transform;

REGISTER_COMPONENT(GameUIManager)

// Templates have other names for some fields: those in quotes.
void GameUIManager::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, uiTransition, uiBase, upperUI, lowerUI, gameUIClickable, score, comboCounter, possibleMatchIndicator,
                goalUI, timedEffect, spinCurrency, mainCam, comboDropletTarget, bombEffects, backgroundImageDart,
                aboveBackgroundDart, dartEffect, dartSpeedlines, shuffleEffect);
    fields("finalDart", dartOffsetFromTile);
    fields("specialCam", effectsCamera);
}

// Called when the scene is loaded. Logs a warning for each part that is missing in the scene's file. The texts of all warnings are
// fixed. ASSERT_PRESENT() only writes those of the form "score != null", so the other texts are written here.
void GameUIManager::OnCreate() {
    ASSERT_PRESENT(uiBase, upperUI, lowerUI);
    Assert::IsFalse(bombEffects.empty(), "bombEffects");
    Assert::IsNotNull(shuffleEffect, "shuffleEffect");
    ASSERT_PRESENT(uiTransition, score, comboCounter);
    Assert::IsNotNull(goalUI, "goalUi != null");
    ASSERT_PRESENT(gameUIClickable, timedEffect);
    Assert::IsNotNull(dartEffect, "dartEffect");
    // The effects camera is only on while somebody uses it.
    effectsCameraUsers.changed = [camera = effectsCamera](bool isUsed) {
        if (camera) camera->SetEnabled(isUsed);
    };
}

// On narrow screens, moves the interface out of the way of notches.
void GameUIManager::ResizeUI() {
    if (!CanvasScalerInitializer::IsScreenNarrow()) return;
    const auto moveUp = [](Transform& part, float distance) {
        part.SetAnchoredPosition(part.GetAnchoredPosition() + Engine::Vector2(0, distance));
    };
    moveUp(*upperUI, -CanvasScalerInitializer::GetTopOffset());
    moveUp(*lowerUI, CanvasScalerInitializer::GetBottomOffset());
}

// --- Level

// Called at the start of a level. Its goals are added afterwards, with SetActiveGoal().
void GameUIManager::ResetGameUI(const LevelData& levelData, const std::vector<BoostTypes>& boosts) {
    score->ResetStars(levelData.GetStarScores(), levelData);
    score->SetScore(0);
    comboCounter->ResetComboCounter(boosts);
    possibleMatchIndicator->ShowIfUsedIn(levelData);
    goalUI->RemoveAllGoals();
}

void GameUIManager::SetActive(bool activate) {
    GetObject().SetActive(activate);
    gameUIClickable->SetActive(activate);
}

void GameUIManager::ClearAssets() {
    comboCounter->ClearAssets();
    goalUI->ClearAssets();
    for (const auto& image : uiBase->GetComponentsInChildren<Engine::Image>(true)) image->SetSprite(nullptr);
}

// Shows or hides one of the level's goals. If the level has a time limit, also starts an animation that points it out.
void GameUIManager::SetActiveGoal(GoalDefinitions type, bool active) {
    goalUI->SetActiveGoal(type, active);
    if (type != GoalDefinitions::Timed || !active) return;
    TimedLevelEffect& effect = SceneObject::Instantiate(timedEffect, &gameUIClickable->GetTransform());
    effect.GetObject().SetActive(true);
    effect.SetTimer(goalUI->GetTimeGoal());
}

// --- Goals, score and combo

void GameUIManager::UpdateGoalValue(GoalDefinitions type, const std::string& value) {
    goalUI->UpdateGoalValue(type, value);
}
void GameUIManager::UpdateGoalValue(GoalDefinitions type, int value) { goalUI->UpdateGoalValue(type, value); }
void GameUIManager::UpdateTime(Extension::TimeSpan span) { goalUI->UpdateTime(span); }
Handle<Transform> GameUIManager::GetTimeGoalTransform() const { return goalUI->GetTimeGoal(); }

void GameUIManager::IncreaseScore(int amount) { score->SetScore(score->GetScore() + amount); }
void GameUIManager::ReduceScore(int amount) { score->ReduceScore(amount); }

void GameUIManager::UpdateComboCounter(const ComboCounterResult& result, bool includeSound, float volume) {
    comboCounter->UpdateComboCounter(result, includeSound, volume);
}
void GameUIManager::PauseComboCounter(bool pause) { comboCounter->isPaused = pause; }
void GameUIManager::PauseComboCounterFalldown(bool pause) { comboCounter->isFallDownPaused = pause; }
void GameUIManager::ResetComboCounter() { comboCounter->ResetComboCounter(); }
void GameUIManager::SetOneMultiplierBack() { comboCounter->SetOneMultiplierBack(); }

Engine::Vector3 GameUIManager::GetSpinCoinTargetPos() const { return spinCurrency->GetTransform().GetPosition(); }
void GameUIManager::TriggerSpinCurrencyAnimation(const std::string& amount) { spinCurrency->UpdateAmountText(amount); }

// --- Sliding in and out

bool GameUIManager::IsReady() const { return uiTransition->IsReady(); }

void GameUIManager::ShowInterface() {
    isInterfaceShown = true;
    uiTransition->ShowAll();
}

void GameUIManager::HideInterface(bool immediately) {
    isInterfaceShown = false;
    uiTransition->HideAll(immediately, /*manual=*/false);
}

void GameUIManager::HideUpperInterface() {
    Commands::RunOn(uiTransition->SlideOut(upperUI), *this);
    uiTransition->SetShown(false);
}

void GameUIManager::HidePowerUps() { Commands::RunOn(uiTransition->SlideOut(lowerUI), *this); }

void GameUIManager::ShowPowerUps() { Commands::RunOn(uiTransition->SlideIn(lowerUI), *this); }

// --- Bombs

Handle<SceneObject> GameUIManager::GetAvailableBombEffect() const {
    const auto found = std::ranges::find_if(bombEffects, [](const auto& effect) { return !effect->IsActiveSelf(); });
    return found == bombEffects.end() ? nullptr : *found;
}

// Shows the rays of a bomb for three seconds. Another bomb may explode meanwhile, so there are several objects with this effect.
void GameUIManager::ShowBombRayBackground() {
    constexpr double duration = 3;
    const auto effect = GetAvailableBombEffect();
    ASSERT_PRESENT(effect);
    if (!effect) return;
    effect->SetActive(true);
    Commands::RunOn(Commands::Delayed(duration, Commands::SetActive(effect, false)), *this);
}

void GameUIManager::DisableAllBombEffects() {
    for (const auto& effect : bombEffects) effect->SetActive(false);
}

// --- Darts

// Darkens the screen while the player aims a dart. Some parts of the interface stay bright, because they are drawn above the dark
// background.
void GameUIManager::ShowDartBackground(bool show) {
    constexpr Engine::Color invisible = {40 / 255.0f, 32 / 255.0f, 73 / 255.0f, 0};
    constexpr float darkAlpha = 0.69f;
    constexpr double fadeDuration = 0.5;
    backgroundImageDart->GetObject().SetActive(show);
    backgroundImageDart->SetColor(invisible);
    int order = BaseSortingForDart;
    for (const auto& brightPart : aboveBackgroundDart) {
        brightPart->overridesSorting = show;
        if (show) brightPart->sortingOrder = ++order;
    }
    if (show) Commands::RunOn(Commands::AlphaTo(backgroundImageDart, darkAlpha, fadeDuration), *this);
}

// Shows how a dart hits a tile. Ordinary tiles break into pieces. Teddies and luggage stay whole, so their animation ("NoTile") has
// no pieces.
void GameUIManager::StartDartEffect(Transform& tileToDart, bool isTeddyOrLuggage) {
    if (!dartEffect) return;
    const auto play = [](Engine::Animator& animator, std::string_view state) {
        animator.GetObject().SetActive(true);
        animator.SetEnabled(true);
        animator.Play(state);
    };
    // The effect begins in the middle of the screen. MoveDartEffectTo() moves it to the tile.
    dartEffect->GetTransform().SetPosition({0, 0, 0});
    play(*dartEffect, isTeddyOrLuggage ? "DartTargetNoTile" : "DartTarget");
    if (dartSpeedlines) play(*dartSpeedlines, "DartSpeedlines");
    lastTileDarted = tileToDart;   // not used at the moment
    Commands::RunOn(MoveDartEffectTo(tileToDart), *this);
}

// Called when the player has thrown a dart at a tile. `dartEffect` already plays in the middle of the screen: a crosshair appears,
// and later a dart hits it. This function moves the crosshair to the tile in time.
CommandEnumerator GameUIManager::MoveDartEffectTo(Handle<Transform> tileToDart) {
    constexpr double timeInMiddle = 1, moveDuration = 0.333;   // in seconds
    co_yield Commands::WaitForSeconds(timeInMiddle);
    co_yield Commands::MoveTo(dartEffect, tileToDart->GetPosition() + dartOffsetFromTile, moveDuration, Ease::InSin());
    co_yield Commands::WaitForSeconds(dartHitsTime - timeInMiddle - moveDuration);   // until the dart hits the tile
    co_yield Commands::ShakeCam(mainCam, /*strength=*/0.3f);
    // The lines that make the dart look fast have faded out. The next dart shows them again, so they mustn't be hidden any later.
    if (dartSpeedlines) dartSpeedlines->GetObject().SetActive(false);
}

// --- Shuffles

void GameUIManager::StartShuffleEffect() {
    DisableAllBombEffects();
    shuffleEffect->SetTrigger("Start");
}

void GameUIManager::CompleteShuffleEffect() { shuffleEffect->SetTrigger("Complete"); }

}  // namespace Corvex::Zuzivaz
