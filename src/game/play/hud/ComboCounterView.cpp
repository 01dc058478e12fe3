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
constexpr Color transparentWhite = {1, 1, 1, 0};

}  // namespace

void ComboCounterView::Describe(Engine::Fields& fields) {
    AUTHORED(fields, comboGraphic, glowLine, comboEffect, comboText, comboButtonsSprites, comboButtonParent,
             comboButton1, comboButton2, comboBoostAnimator);
    fields.Method("BoostAnimationIncrease", &ComboCounterView::BoostAnimationIncrease);
}

void ComboCounterView::OnCreate() {
    ASSERT_PRESENT(comboGraphic, comboText);
}

void ComboCounterView::OnUpdate() {
    if (!queue || isPaused) return;
    const double delta = Engine::Clock::GetDelta();
    queue->Update(delta);
    queuePersistent.Update(delta);
    Engine::Transform& effect = comboEffect->GetTransform();
    effect.SetLocalRotation(effect.GetLocalRotation() * Engine::FromEuler({0, 0, -140 * static_cast<float>(delta)}));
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
    isPaused = isFallDownPaused = false;
    lastMultiplier = GetFloor();
    ShowMultiplier(isNewLevel ? 1 : lastMultiplier);
    SetFill(0);
    glowLine->SetColor(transparentWhite);
    comboEffect->SetColor(transparentWhite);
    comboButton1->SetSprite(GetButton(isNewLevel ? 1 : lastMultiplier));
    queuePersistent = {};
    queue.reset();
    comboAnimationEnded();
}

void ComboCounterView::UpdateComboCounter(const ComboCounterResult& result, bool includeSound, float volume) {
    Assert::IsTrue(result.duration >= 0, "result.Duration >= 0");
    const int multiplier = result.multiplier;
    if (includeSound) {
        AudioController::GetInstance().PlayAudio(SoundEffectType::ScorebarIncrease, 1, multiplier - 1, volume);
    }
    EnqueueComboButtonEffect(multiplier, ComboIncreaseDuration);

    const Ref<float> fill([this] { return comboGraphic->GetFillAmount(); }, [this](float value) { SetFill(value); });
    queue.emplace();
    const auto rise = Commands::ChangeTo(fill, result.remainingPercentage, ComboIncreaseDuration, Ease::InOutSin());
    queue->Enqueue(Commands::Parallel(rise, Commands::AlphaTo(glowLine, 1, ComboIncreaseDuration)),
                   Commands::While([this] { return isFallDownPaused; }),
                   Commands::ChangeTo(fill, 0, std::max(result.duration - ComboIncreaseDuration, 0.01)),
                   Commands::AlphaTo(glowLine, 0, ComboIncreaseDuration),
                   Commands::Do([this, multiplier] { OnExpired(multiplier); }));
}

void ComboCounterView::OnExpired(int multiplier) {
    comboAnimationEnded();
    EnqueueComboButtonEffect(GetFloor(), 0);
    if (GetFloor() < multiplier) {
        AudioController::GetInstance().PlayAudio(SoundEffectType::ComboCounterFallback, 1, multiplier - 1, 0.5f);
    }
    comboEffect->SetColor(transparentWhite);
    comboButton1->SetSprite(GetButton(GetFloor()));
    comboButton2->SetColor(transparentWhite);
}

void ComboCounterView::EnqueueComboButtonEffect(int newMultiplier, double delay) {
    if (std::exchange(lastMultiplier, newMultiplier) == newMultiplier) return;
    constexpr double duration = 0.1;
    queuePersistent.Enqueue(
        Commands::WaitForSeconds(std::max(delay, 0.01)),
        Commands::Do([this, newMultiplier] {
            comboButton2->SetSprite(GetButton(newMultiplier));
            comboButton2->SetColor(transparentWhite);
        }),
        Commands::Parallel(Commands::AlphaTo(comboEffect, newMultiplier < 2 ? 0 : 1, duration),
                           Commands::ScaleTo(comboButtonParent, 1.1f, duration, Ease::OutSin()),
                           Commands::AlphaTo(comboButton2, 1, duration)),
        Commands::Do([this, newMultiplier] { ShowMultiplier(newMultiplier); }),
        Commands::ScaleTo(comboButtonParent, 0.99f, duration, Ease::InOutSin()),
        Commands::Do([this] {
            comboButton1->SetSprite(comboButton2->GetSprite());
            comboButton2->SetColor(transparentWhite);
        }));
}

void ComboCounterView::SetOneMultiplierBack() {
    const int back = std::max(lastMultiplier - 1, GetFloor());
    ShowMultiplier(back);
    EnqueueComboButtonEffect(back, ComboIncreaseDuration);
}

void ComboCounterView::PlayLuckyStreakAnimation(std::function<void()> callback) {
    if (!callback) callback = [] {};
    if (!HasLuckyStreak()) return callback();
    comboBoostAnimator->Play("PowerUp");
    Commands::RunOn(Commands::Delayed(3, callback), *this);
}

void ComboCounterView::BoostAnimationIncrease(int multiplier) {
    ShowMultiplier(multiplier);
    comboButton1->SetSprite(GetButton(multiplier));
}

}  // namespace Corvex::Zuzivaz
