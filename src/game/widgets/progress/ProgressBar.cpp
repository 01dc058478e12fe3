#include "game/widgets/progress/ProgressBar.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/StringExtensions.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex::Zuzivaz {

using Assertions::Assert;
using CommandLibrary::CommandDelegate;
using CommandLibrary::Commands;
using CommandLibrary::Ref;
using Engine::Handle;
using Engine::Image;

REGISTER_COMPONENT(ProgressBar)
REGISTER_COMPONENT(ProgressBarWithText)

void ProgressBar::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, bar);
    fields("animationSpeed", animationSeconds);
}

void ProgressBar::OnCreate() {
    Assert::IsTrue(animationSeconds > 0, "sectionsPerSecond != 0");
    ASSERT_PRESENT(bar);
}

void ProgressBar::UpdateProgress(int current, int max) {
    maxValue = max;
    currentValue = current;
    bar->SetFillAmount(GetFill(std::min(current, max)));
}

CommandDelegate ProgressBar::AnimateProgress(int targetValue) {
    return Commands::ChangeTo(Ref(bar, &Image::GetFillAmount, &Image::SetFillAmount), GetFill(targetValue),
                              animationSeconds);
}

void ProgressBarWithText::Describe(Engine::Fields& fields) {
    ProgressBar::Describe(fields);
    LIST_FIELDS(fields, textfield, textAlias);
}

void ProgressBarWithText::OnCreate() {
    ASSERT_PRESENT(textfield);
    ProgressBar::OnCreate();
}

void ProgressBarWithText::UpdateProgress(int current, int max) {
    ProgressBar::UpdateProgress(current, max);
    ShowCount(current);
}

void ProgressBarWithText::ShowCount(int value) {
    currentValue = value;
    textfield->SetText(Extension::StringExtensions::FormatWith(textAlias, value, maxValue));
}

CommandDelegate ProgressBarWithText::JumpTo(int value) {
    return Commands::Do([self = Handle(this), value] { self->UpdateProgress(value, self->maxValue); });
}

// Lets the bar grow or shrink to a new value, while its text counts there in steps of 1.
CommandDelegate ProgressBarWithText::AnimateProgress(int targetValue) {
    if (targetValue == currentValue) return Commands::None();
    const int target = std::min(targetValue, maxValue);
    const bool isAlreadyFull = target == currentValue;   // but the caller asks for even more, which is a mistake
    Assert::IsTrue(!isAlreadyFull);                      // only logs the mistake
    if (isAlreadyFull) return JumpTo(target);

    const int step = currentValue < target ? 1 : -1;
    const int stepCount = std::abs(target - currentValue);
    const auto countOn = [self = Handle(this), step] {
        self->ShowCount(std::min(self->currentValue + step, self->maxValue));
    };
    const auto countToTarget =
        Commands::Repeat(stepCount, Commands::Do(countOn), Commands::WaitForSeconds(animationSeconds / stepCount));
    return Commands::Sequence(Commands::Parallel(ProgressBar::AnimateProgress(target), countToTarget), JumpTo(target));
}

CommandDelegate ProgressBarWithText::AnimateProgressOneStep(int targetValue) {
    if (targetValue > maxValue) return JumpTo(0);   // the bar was full, and starts again
    return Commands::Sequence(Commands::Do([self = Handle(this), targetValue] { self->ShowCount(targetValue); }),
                              ProgressBar::AnimateProgress(targetValue), JumpTo(targetValue));
}

}  // namespace Corvex::Zuzivaz
