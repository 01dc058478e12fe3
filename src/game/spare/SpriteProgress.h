#pragma once

#include "engine/text/Text.h"
#include "game/foundation/commands/Commands.h"

namespace Corvex {

// Shows how far a goal is reached by the width of a mask, and the numbers beside it.
class SpriteProgress : public Engine::Component {
public:
    void SetProgress(int reached, int newGoal);

    // The bar, and the count if there is one: run them side by side.
    CommandLibrary::CommandList AnimateProgressCommands(int reached, int newGoal, float time);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override { UpdateText(); }

private:
    void UpdateText();
    static float GetShare(int reached, int goal) { return goal != 0 ? static_cast<float>(reached) / goal : 0; }

    Engine::Handle<Engine::Transform> maskTrans;
    Engine::Handle<Engine::Text> progressText;   // may be missing
    int goal = 0, amount = 0;
};

}  // namespace Corvex
