#pragma once

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex::Zuzivaz {

// A bar that shows a value between 0 and `maxValue`, with or without an animation.
class ProgressBar : public Engine::Component {
public:
    virtual void UpdateProgress(int currentValue, int maxValue);
    virtual CommandLibrary::CommandDelegate AnimateProgress(int targetValue);

    int maxValue = 0;
    int currentValue = 0;   // the value that is shown

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

    float animationSeconds = 0;   // called animationSpeed in templates

private:
    float GetFill(int value) const { return maxValue > 0 ? static_cast<float>(value) / maxValue : 0; }

    Engine::Handle<Engine::Image> bar;
};

// A progress bar with a text that shows the value.
class ProgressBarWithText : public ProgressBar {
public:
    std::string textAlias = "{0} / {1}";

    void UpdateProgress(int currentValue, int maxValue) override;
    CommandLibrary::CommandDelegate AnimateProgress(int targetValue) override;          // the text counts in steps of 1
    // The text shows the new value at once, without counting. If targetValue is above the maximum, the bar is reset to 0.
    CommandLibrary::CommandDelegate AnimateProgressOneStep(int targetValue);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    void ShowCount(int value);
    CommandLibrary::CommandDelegate JumpTo(int value);

    Engine::Handle<Engine::Text> textfield;
};

}  // namespace Corvex::Zuzivaz
