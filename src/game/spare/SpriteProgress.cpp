#include "game/spare/SpriteProgress.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/commands/references/TransformExtensions.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex {

using CommandLibrary::Commands;

REGISTER_COMPONENT(SpriteProgress)

void SpriteProgress::Describe(Engine::Fields& fields) {
    AUTHORED(fields, maskTrans, progressText);
}

// Shows the progress at once, without an animation. `reached` may be larger than the goal. The bar is full then.
void SpriteProgress::SetProgress(int reached, int newGoal) {
    goal = newGoal;
    amount = std::clamp(reached, 0, std::max(newGoal, 0));
    // The mask shows a part of the bar. It may be longer than the bar, so it needs no limit.
    maskTrans->SetLocalScale({GetShare(reached, newGoal), 1, 1});
    UpdateText();
}

void SpriteProgress::UpdateText() {
    if (progressText) progressText->SetText(fmt::format("{} / {}", amount, goal));
}

// Returns two animations: the bar grows smoothly, and the number changes at the end. In animations of 40 seconds or more, the
// number changes in several steps.
CommandLibrary::CommandList SpriteProgress::AnimateProgressCommands(int reached, int newGoal, float time) {
    Assertions::Assert::IsTrue(time > 0, "time > 0");
    goal = newGoal;
    CommandLibrary::CommandList commands = {Commands::ChangeTo(
        CommandLibrary::TransformExtensions::ToScaleXRef(maskTrans), GetShare(reached, newGoal), time)};
    if (!progressText) return commands;

    constexpr float minSecondsPerStep = 20;   // so the number only changes once in animations of a usual length
    const int steps = std::max(1, static_cast<int>(time / minSecondsPerStep));
    const int changePerStep = (reached - amount) / steps;
    const Engine::Handle self = this;
    const auto countOn = [self, changePerStep] {
        self->amount += changePerStep;
        self->UpdateText();
    };
    const auto showExactResult = [self, reached, newGoal] { self->SetProgress(reached, newGoal); };   // the steps are rounded
    commands.push_back(Commands::Sequence(
        Commands::Repeat(steps, Commands::WaitForSeconds(time / steps), Commands::Do(countOn)), Commands::Do(showExactResult)));
    return commands;
}

}  // namespace Corvex
