#include "game/play/hud/ComboCounterView.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/audio/AudioController.h"
#include "game/board/model/ComboCounterModel.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex::Zuzivaz {

using Assertions::Assert;
using CommandLibrary::Commands;
using CommandLibrary::Ease;
using CommandLibrary::Ref;
using Engine::Color;

REGISTER_COMPONENT(ComboCounterView)

namespace {

constexpr double ComboIncreaseDuration = 0.1;
constexpr double shortestWait = 0.01;   // in seconds, because WaitForSeconds() doesn't accept 0
constexpr float effectDegreesPerSecond = -140;
constexpr Color transparentWhite = {1, 1, 1, 0};

}  // namespace

// Templates have other names for some fields: those in quotes.
void ComboCounterView::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, comboGraphic, glowLine, comboEffect, comboText, comboButtonsSprites, comboButtonParent);
    fields("comboButton1", currentButton);
    fields("comboButton2", nextButton);
    LIST_FIELDS(fields, comboBoostAnimator);
    fields.AddMethod("BoostAnimationIncrease", &ComboCounterView::BoostAnimationIncrease);   // called by an animation
}

void ComboCounterView::OnCreate() {
    ASSERT_PRESENT(comboGraphic, comboText);
}

// Plays the animations of the combo counter. Its button shows how the score is multiplied, and a ring around it shows how much time
// the player has for the next match.
void ComboCounterView::OnUpdate() {
    const bool isBeforeFirstMatch = !ringQueue;
    if (isBeforeFirstMatch || isPaused) return;   // paused while the level's time stands still
    const double delta = Engine::Clock::GetDelta();
    ringQueue->Update(delta);
    buttonQueue.Update(delta);
    Engine::Transform& effect = comboEffect->GetTransform();
    const float turn = effectDegreesPerSecond * static_cast<float>(delta);
    effect.SetLocalRotation(effect.GetLocalRotation() * Engine::FromEuler({0, 0, turn}));
}

bool ComboCounterView::HasLuckyStreak() const {
    return std::ranges::find(boosts, BoostTypes::LuckyStreakUniqueExtraCombo) != boosts.end();
}

Engine::SpriteRef ComboCounterView::GetButton(int multiplier) const {
    const int last = static_cast<int>(comboButtonsSprites.size()) - 1;
    return last < 0 ? nullptr : comboButtonsSprites[std::clamp(multiplier - 1, 0, last)];
}

void ComboCounterView::ShowMultiplier(int multiplier) { comboText->SetText(fmt::format("x{}", multiplier)); }

void ComboCounterView::SetFill(float fill) {
    comboGraphic->SetFillAmount(fill);
    glowLine->GetTransform().SetLocalEuler({0, 0, -360 * fill});
}

// Pass `newBoosts` at the start of a level. The display then starts with x1, even if a lucky streak has raised the multiplier: the
// animation of the streak counts up from x1.
void ComboCounterView::ResetComboCounter(std::optional<Boosts> newBoosts) {
    const bool isNewLevel = newBoosts.has_value();
    if (isNewLevel) boosts = std::move(*newBoosts);
    isPaused = isFallDownPaused = false;   // the second one only stops the ring that runs down, for example during a storm
    lastMultiplier = GetLowestMultiplier();
    const int shownMultiplier = isNewLevel ? 1 : lastMultiplier;
    ShowMultiplier(shownMultiplier);
    SetFill(0);
    glowLine->SetColor(transparentWhite);
    comboEffect->SetColor(transparentWhite);
    currentButton->SetSprite(GetButton(shownMultiplier));
    buttonQueue = {};   // may interrupt an animation, so the next two lines show the button as it is without one
    nextButton->SetColor(transparentWhite);
    comboButtonParent->SetLocalScale({1, 1, 1});
    ringQueue.reset();
    comboAnimationEnded();
}

// The player's score is multiplied while they make one match quickly after another. The combo counter shows the multiplier, and a
// ring that runs down. When the ring is empty, the player was too slow, and loses the multiplier. Called after each match, which
// fills the ring again, and after an undo.
void ComboCounterView::UpdateComboCounter(const ComboCounterResult& result, bool includeSound, float volume) {
    Assert::IsTrue(result.duration >= 0, "result.Duration >= 0");
    const int multiplier = result.multiplier;
    if (includeSound) {   // each multiplier has a sound of its own, with an index from 0
        AudioController::GetInstance().PlayAudio(SoundEffectType::ScorebarIncrease, /*pitch=*/1, /*index=*/multiplier - 1, volume);
    }
    AnimateMultiplierChange(multiplier, ComboIncreaseDuration);

    const Ref<float> ring([this] { return comboGraphic->GetFillAmount(); }, [this](float fill) { SetFill(fill); });
    const auto fillUp = Commands::ChangeTo(ring, result.remainingPercentage, ComboIncreaseDuration, Ease::InOutSin());
    const double remainingSeconds = std::max(result.duration - ComboIncreaseDuration, shortestWait);
    const auto runDown = Commands::ChangeTo(ring, 0, remainingSeconds);

    ringQueue.emplace();   // a new queue, which ends the animation for the previous match
    ringQueue->Enqueue(Commands::Parallel(fillUp, Commands::AlphaTo(glowLine, 1, ComboIncreaseDuration)),
                       Commands::While([this] { return isFallDownPaused; }),   // for example while a dart is flying
                       runDown,
                       Commands::AlphaTo(glowLine, 0, ComboIncreaseDuration),
                       Commands::Do([this, multiplier] { OnExpired(multiplier); }));
}

// The player's score is multiplied while they make one match quickly after another. Called when they were too slow. The button that
// shows the multiplier returns to the lowest one. This is usually 1, but higher after several levels won in a row.
void ComboCounterView::OnExpired(int lostMultiplier) {
    comboAnimationEnded();   // an event: the droplets that fly around the button vanish now
    const int lowestMultiplier = GetLowestMultiplier();
    const bool isLowered = lowestMultiplier < lostMultiplier;
    if (isLowered) {   // each multiplier has a sound of its own, with an index from 0
        AudioController::GetInstance().PlayAudio(SoundEffectType::ComboCounterFallback, /*pitch=*/1, /*index=*/lostMultiplier - 1,
                                                 /*volume=*/0.5f);
    }
    currentButton->SetSprite(GetButton(lowestMultiplier));
    nextButton->SetColor(transparentWhite);                   // hides a picture that may cover `currentButton`
    comboEffect->SetColor(transparentWhite);                  // hides the glow
    AnimateMultiplierChange(lowestMultiplier, /*delay=*/0);   // changes the number
}

// The combo counter is a button that shows how the player's score is multiplied, for example "x3". It has a picture for each
// multiplier. When the multiplier changes, the button grows for a moment, and the new picture fades in over the old one.
void ComboCounterView::AnimateMultiplierChange(int newMultiplier, double delay) {
    if (newMultiplier == lastMultiplier) return;
    lastMultiplier = newMultiplier;
    constexpr double duration = 0.1;
    constexpr float largeScale = 1.1f;
    constexpr float normalScale = 0.99f;                 // players can't see the difference from 1
    const float glowAlpha = newMultiplier > 1 ? 1 : 0;   // the button only glows while the score is multiplied

    const auto beginFade = Commands::Do([this, newMultiplier] {
        nextButton->SetSprite(GetButton(newMultiplier));
        nextButton->SetColor(transparentWhite);
    });
    const auto growAndFade = Commands::Parallel(Commands::AlphaTo(comboEffect, glowAlpha, duration),
                                                Commands::ScaleTo(comboButtonParent, largeScale, duration, Ease::OutSin()),
                                                Commands::AlphaTo(nextButton, 1, duration));
    const auto showNumber = Commands::Do([this, newMultiplier] { ShowMultiplier(newMultiplier); });
    const auto shrink = Commands::ScaleTo(comboButtonParent, normalScale, duration, Ease::InOutSin());
    const auto endFade = Commands::Do([this] {   // `nextButton` is only visible during the fade
        currentButton->SetSprite(nextButton->GetSprite());
        nextButton->SetColor(transparentWhite);
    });
    const auto wait = Commands::WaitForSeconds(std::max(delay, shortestWait));   // WaitForSeconds() doesn't accept 0
    buttonQueue.Enqueue(wait, beginFade, growAndFade, showNumber, shrink, endFade);
}

void ComboCounterView::SetOneMultiplierBack() {
    const int reduced = std::max(lastMultiplier - 1, GetLowestMultiplier());
    ShowMultiplier(reduced);
    AnimateMultiplierChange(reduced, ComboIncreaseDuration);
}

// Players who have won several levels in a row can get a reward: their score is always multiplied by at least 4. Shows this at the
// start of the level, and then calls `callback`.
void ComboCounterView::PlayLuckyStreakAnimation(std::function<void()> callback) {
    if (!callback) callback = [] {};
    const bool hasHigherCombo = lastMultiplier > GetLowestMultiplier();   // a storm has already made matches
    if (!HasLuckyStreak() || hasHigherCombo) return callback();
    constexpr double animationDuration = 3;
    comboBoostAnimator->Play("PowerUp");
    Commands::RunOn(Commands::Delayed(animationDuration, callback), *this);
}

void ComboCounterView::BoostAnimationIncrease(int multiplier) {
    ShowMultiplier(multiplier);
    currentButton->SetSprite(GetButton(multiplier));
}

}  // namespace Corvex::Zuzivaz
