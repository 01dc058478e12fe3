#pragma once

#include <optional>

#include "engine/animation/Animator.h"
#include "engine/text/Text.h"

namespace Corvex::UI {

// A badge that shows how many new things are behind a button. When the number changes, an animation hides the old number,
// and calls ForceUpdateText() to show the new one.
class Indicator : public Engine::Component {
public:
    // Values above maximumValue are shown as, for example, "+99". skipAnimation has no effect if the badge appears or disappears.
    void SetAmount(int value, bool skipAnimation, std::optional<int> maximumValue = {});
    int GetCurrentAmount() const { return amount; }

    void ForceUpdateText() { UpdateText(); }
    void ForceHide();   // hides the badge without an animation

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
