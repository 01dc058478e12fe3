#pragma once

#include "engine/text/Text.h"
#include "game/foundation/commands/Commands.h"

namespace Corvex {

// A progress bar with numbers. The bar's length is the width of a mask.
class SpriteProgress : public Engine::Component {
public:
    void SetProgress(int reached, int newGoal);

    // Returns the animations for the bar and the numbers. Run them in parallel.
    CommandLibrary::CommandList AnimateProgressCommands(int reached, int newGoal, float time);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override { UpdateText(); }

private:
    CommandLibrary::CommandDelegate CountTo(int reached, int newGoal, float time);
    void UpdateText();
    static float GetShare(int reached, int goal) { return goal != 0 ? static_cast<float>(reached) / goal : 0; }

    Engine::Handle<Engine::Transform> maskTrans;
    Engine::Handle<Engine::Text> progressText;   // may be null
    int goal = 0, amount = 0;
};

}  // namespace Corvex
