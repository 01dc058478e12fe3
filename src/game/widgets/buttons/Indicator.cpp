#include "game/widgets/buttons/Indicator.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex::UI {

using Assertions::Assert;

REGISTER_COMPONENT(Indicator)

void Indicator::Describe(Engine::Fields& fields) {
    AUTHORED(fields, indicatorAnimator, amountText, amountOldText);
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

// Changes the number in the badge. A badge with the number 0 is hidden. With a `maximum` of 9, higher numbers appear as "+9".
// `skipAnimation` has no effect if the badge appears or disappears, because only the animation can do that.
void Indicator::SetAmount(int value, bool skipAnimation, std::optional<int> maximum) {
    amountOld = std::exchange(amount, value);
    maximumValue = maximum;
    const bool staysVisible = amount != 0 && amountOld != 0;
    const bool changesOnlyText = (skipAnimation && staysVisible) || !indicatorAnimator->IsEnabled();
    if (changesOnlyText) {
        UpdateText();
    } else {
        Animate();
    }
}

// Lets the badge appear, disappear or replace its number. These animations call ForceUpdateText(). The number is a count, for
// example of new messages, so it isn't negative.
void Indicator::Animate() {
    const bool isShownAgain = amountOld == amount;   // OnEnable() sets the same number
    if (amount == 0 && amountOld == 0) {
        ForceHide();
    } else if (amount == 0 && amountOld > 0) {
        indicatorAnimator->SetTrigger("Hide");
    } else if (amount > 0 && (amountOld == 0 || isShownAgain)) {
        if (amountOld == 0) indicatorAnimator->ResetTrigger("Change");   // there is no old number to replace
        indicatorAnimator->SetTrigger("Show");
    } else if (amount != amountOld) {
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

void Indicator::ForceHide() {
    amount = amountOld = 0;
    constexpr float lastFrame = 1;
    if (indicatorAnimator->GetObject().IsActive()) indicatorAnimator->Play("IndicatorHide", lastFrame);
    for (const char* trigger : {"Show", "Hide", "Change"}) indicatorAnimator->ResetTrigger(trigger);
}

}  // namespace Corvex::UI
