#include "game/spare/SpriteProgress.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/commands/references/TransformExtensions.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex {

using CommandLibrary::Commands;

REGISTER_COMPONENT(SpriteProgress)

void SpriteProgress::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, maskTrans, progressText);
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

// The player has made progress. Returns animations for the progress bar, which grows, and for the number on it, such as "7 / 10".
CommandLibrary::CommandList SpriteProgress::AnimateProgressCommands(int reached, int newGoal, float time) {
    Assertions::Assert::IsTrue(time > 0, "time > 0");
    goal = newGoal;
    // Players only see the part of the bar that is inside the mask. So the bar seems to grow when the mask gets wider.
    const auto maskWidth = CommandLibrary::TransformExtensions::ToScaleXRef(maskTrans);
    CommandLibrary::CommandList commands = {Commands::ChangeTo(maskWidth, GetShare(reached, newGoal), time)};
    if (progressText) commands.push_back(CountTo(reached, newGoal, time));
    return commands;
}

// Returns an animation for the number on the progress bar. It waits until the bar has stopped growing (`time`, in seconds), and
// then shows the new number. Only if this takes very long, the number also changes in between.
CommandLibrary::CommandDelegate SpriteProgress::CountTo(int reached, int newGoal, float time) {
    constexpr float secondsPerStep = 20;
    const int steps = std::max(1, static_cast<int>(time / secondsPerStep));
    const int changePerStep = (reached - amount) / steps;
    const Engine::Handle self = this;
    const auto countOn = [self, changePerStep] {
        self->amount += changePerStep;
        self->UpdateText();
    };
    const auto showExactResult = [self, reached, newGoal] { self->SetProgress(reached, newGoal); };   // the steps are rounded
    return Commands::Sequence(Commands::Repeat(steps, Commands::WaitForSeconds(time / steps), Commands::Do(countOn)),
                              Commands::Do(showExactResult));
}

}  // namespace Corvex
