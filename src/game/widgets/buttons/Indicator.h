#pragma once

#include <optional>

#include "engine/animation/Animator.h"
#include "engine/text/Text.h"

namespace Corvex::UI {

// The badge that tells how many things wait behind a button. Its animation shows the old count and the new one, and calls
// ForceUpdateText when the numbers are to change.
class Indicator : public Engine::Component {
public:
    void SetAmount(int value, bool isForced, std::optional<int> maximumValue = {});   // beyond it: "+99"
    int GetCurrentAmount() const { return amount; }

    void ForceUpdateText() { UpdateText(); }
    void ForceHide();   // at once

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnEnable() override;

private:
    void Animate();
    void UpdateText();
    std::string ToText(int count) const;

    Engine::Handle<Engine::Animator> indicatorAnimator;
    Engine::Handle<Engine::Text> amountText, amountOldText;
    int amount = 0, amountOld = 0;
    std::optional<int> maximumValue;
};

}  // namespace Corvex::UI
