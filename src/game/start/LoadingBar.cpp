#include "game/start/LoadingBar.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex {

using CommandLibrary::Commands;
using CommandLibrary::Ease;

REGISTER_COMPONENT(LoadingBar)

namespace {

constexpr double stepDuration = 0.1;
constexpr float catchUpSpeed = 9;   // speed of the bar per second, as a multiple of the remaining distance

}  // namespace

void LoadingBar::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, barImage, canvasGroup, label);
}

void LoadingBar::OnCreate() {
    ASSERT_PRESENT(barImage, canvasGroup, label);
    startScale = canvasGroup->GetTransform().GetLocalScale().x;
}

void LoadingBar::ContinueFrom(const LoadingBar& other) {
    barImage->SetFillAmount(other.barImage->GetFillAmount());
    fillAmount = other.fillAmount;
    label->SetText(other.label->GetText());
}

// Moves the bar smoothly, because the loading progress comes in large steps.
void LoadingBar::OnUpdate() {
    const float step = std::min(1.0f, catchUpSpeed * static_cast<float>(Engine::Clock::GetUnscaledDelta()));
    barImage->SetFillAmount(std::lerp(barImage->GetFillAmount(), fillAmount, step));
}

// Lets the bar appear, a bit too large for a moment. Players see the loading screen without the bar for the first 10 frames.
Engine::Routine LoadingBar::FadeIn() {
    return Commands::WaitTillFinished(Commands::Sequence(
        Commands::WaitForFrames(10),
        Commands::Parallel(Commands::ScaleTo(canvasGroup, startScale * 1.1f, stepDuration, Ease::InOutSin()),
                           Commands::AlphaTo(canvasGroup, 1, stepDuration, Ease::OutSin())),
        Commands::ScaleTo(canvasGroup, startScale, stepDuration, Ease::InOutSin())));
}

// Lets the bar grow for a moment, and then disappear. This is for the title screen, where the bar's normal scale is 1.
Engine::Routine LoadingBar::FadeOut() {
    return Commands::WaitTillFinished(
        Commands::Sequence(Commands::ScaleTo(canvasGroup, 1.1f, stepDuration, Ease::InOutSin()),
                           Commands::Parallel(Commands::ScaleTo(canvasGroup, 1, stepDuration, Ease::InSin()),
                                              Commands::AlphaTo(canvasGroup, 0, stepDuration, Ease::InSin()))));
}

}  // namespace Corvex
