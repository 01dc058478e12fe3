#pragma once

#include <vector>

#include "engine/graphics/Image.h"

namespace Corvex {

// Shows how many copies of a souvenir the player has found. The bar has a part for each copy that is needed. New
// copies light up.
class CollectableProgressBar : public Engine::Component {
public:
    void Init(int newGoal, int newCollected);
    void Increase();

    void Describe(Engine::Fields& fields) override;

private:
    static constexpr float GlowOffset = 8;

    float GetWidth() const { return filling->GetTransform().GetSize().x; }
    float GetStart(int part) const;   // left edge of a part of the bar
    void Fill();
    void LightUp(int part);

    std::vector<Engine::Handle<Engine::Image>> seperators, glows;
    Engine::Handle<Engine::Image> filling;

    int collected = 0, goal = 1;
    int glowIndex = 0;   // the next glow that isn't used yet
};

}  // namespace Corvex
