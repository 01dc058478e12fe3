#include "game/widgets/buttons/Indicator.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex::UI {

using Assertions::Assert;

REGISTER_COMPONENT(Indicator)

void Indicator::Describe(Engine::Fields& fields) {
    AUTHORED(fields, indicatorAnimator, amountText, amountOldText);
    fields.Method("ForceUpdateText", &Indicator::ForceUpdateText);
}

void Indicator::OnCreate() {
    Assert::IsNotNull(indicatorAnimator, "indicatorAnimator");
    Assert::IsNotNull(amountText, "amountText");
    Assert::IsNotNull(amountOldText, "amountOldText");
}

void Indicator::OnEnable() {
    if (amount != 0) {
        SetAmount(amount, false);
    } else {
        ForceHide();
    }
}

void Indicator::SetAmount(int value, bool isForced, std::optional<int> maximum) {
    amountOld = std::exchange(amount, value);
    maximumValue = maximum;
    const bool isAtOnce = isForced && amount != 0 && amountOld != 0;
    if (isAtOnce || !indicatorAnimator->IsEnabled()) {
        UpdateText();
    } else {
        Animate();
    }
}

void Indicator::Animate() {
    if (amount == 0 && amountOld == 0) {
        ForceHide();
    } else if (amount == 0 && amountOld > 0) {
        indicatorAnimator->SetTrigger("Hide");
    } else if (amount > 0 && (amountOld == 0 || amountOld == amount)) {
        if (amountOld == 0) indicatorAnimator->ResetTrigger("Change");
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
    if (indicatorAnimator->GetObject().IsActive()) indicatorAnimator->Play("IndicatorHide", 1);
    for (const char* trigger : {"Show", "Hide", "Change"}) indicatorAnimator->ResetTrigger(trigger);
}

}  // namespace Corvex::UI
