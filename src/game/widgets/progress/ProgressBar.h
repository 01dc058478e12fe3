#pragma once

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex::Zuzivaz {

// Shows a count out of a maximum as a picture that fills, at once or little by little.
class ProgressBar : public Engine::Component {
public:
    virtual void UpdateProgress(int currentValue, int maxValue);
    virtual CommandLibrary::CommandDelegate AnimateProgress(int targetValue);

    int maxValue = 0;
    int currentValue = 0;   // the one shown

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

    float animationSpeed = 0;   // seconds that an animation takes

private:
    float GetFill(int value) const { return maxValue > 0 ? static_cast<float>(value) / maxValue : 0; }

    Engine::Handle<Engine::Image> bar;
};

// Its caption counts along with the bar.
class ProgressBarWithText : public ProgressBar {
public:
    std::string textAlias = "{0} / {1}";

    void UpdateProgress(int currentValue, int maxValue) override;
    CommandLibrary::CommandDelegate AnimateProgress(int targetValue) override;          // one by one
    CommandLibrary::CommandDelegate AnimateProgressOneStep(int targetValue);            // in one jump

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    void ShowCount(int value);
    CommandLibrary::CommandDelegate SettleAt(int value);

    Engine::Handle<Engine::Text> textfield;
};

}  // namespace Corvex::Zuzivaz
