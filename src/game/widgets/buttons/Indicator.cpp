#include "game/widgets/buttons/Indicator.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex::UI {

using Assertions::Assert;

REGISTER_COMPONENT(Indicator)

void Indicator::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, indicatorAnimator, amountText, amountOldText);
    fields.AddMethod("ForceUpdateText", &Indicator::ForceUpdateText);
}

void Indicator::OnCreate() {
    Assert::IsNotNull(indicatorAnimator, "indicatorAnimator");
    Assert::IsNotNull(amountText, "amountText");
    Assert::IsNotNull(amountOldText, "amountOldText");
}

// Shows the badge again when its button appears.
void Indicator::OnEnable() {
    if (amount != 0) {
        SetAmount(amount, /*skipAnimation=*/false);
    } else {
        ForceHide();
    }
}

// Changes the number in the badge, which is hidden if the number is 0. With a `maximum` of 9, higher numbers appear as "+9".
void Indicator::SetAmount(int value, bool skipAnimation, std::optional<int> maximum) {
    amountOld = amount;
    amount = value;
    maximumValue = maximum;
    const bool staysVisible = amount != 0 && amountOld != 0;   // if not, only an animation can show or hide the badge
    const bool canAnimate = indicatorAnimator->IsEnabled();
    if ((skipAnimation && staysVisible) || !canAnimate) {
        UpdateText();
    } else {
        Animate();
    }
}

// This badge shows a number, for example of new messages. It is hidden while there are none. Lets the badge appear, disappear or
// replace its number. During the animation, an event calls ForceUpdateText(), which shows the new number.
void Indicator::Animate() {
    const bool hasNumber = amount > 0, hadNumber = amountOld > 0;
    if (!hasNumber && !hadNumber) {
        ForceHide();
    } else if (!hasNumber) {
        indicatorAnimator->SetTrigger("Hide");
    } else if (!hadNumber) {
        indicatorAnimator->ResetTrigger("Change");   // there is no old number to replace
        indicatorAnimator->SetTrigger("Show");
    } else if (amount == amountOld) {   // the badge's button was hidden, and is visible again
        indicatorAnimator->SetTrigger("Show");
    } else {
        indicatorAnimator->SetTrigger("Change");
    }
}

void Indicator::UpdateText() {
    amountOldText->SetText(ToText(amountOld));
    amountText->SetText(ToText(amount));
}

std::string Indicator::ToText(int count) const {
    return maximumValue && count > *maximumValue ? fmt::format("+{}", *maximumValue) : fmt::to_string(count);
}

// Hides the badge at once, for example when its button appears, and there is nothing new behind it.
void Indicator::ForceHide() {
    amount = amountOld = 0;
    constexpr float lastFrame = 1;   // skips the animation
    if (indicatorAnimator->GetObject().IsActive()) indicatorAnimator->Play("IndicatorHide", lastFrame);
    for (const char* trigger : {"Show", "Hide", "Change"}) indicatorAnimator->ResetTrigger(trigger);
}

}  // namespace Corvex::UI
