#pragma once

#include "engine/animation/Animator.h"
#include "game/spare/SoundButton.h"

namespace Corvex::Zuzivaz {

// Flashes or bounces regularly, so that players notice it.
class HighlightButton : public SoundButton {
public:
    void ResetTimer() { highlightTimer = GetHighlightInterval(); }
    bool HasAnyEffect() const { return flashEffectWhenHighlighted || bounceEffectWhenHighlighted; }

    void Describe(Engine::Fields& fields) override;

protected:
    static constexpr float DefaultHighlightInterval = 3;   // seconds between two effects

    virtual float GetHighlightInterval() const { return DefaultHighlightInterval; }
    virtual void OnHighlight();

    void OnCreate() override;
    void OnUpdate() override;

private:
    bool flashEffectWhenHighlighted = false, bounceEffectWhenHighlighted = false;
    Engine::Handle<Engine::Animator> animator;
    float highlightTimer = 0;
};

}  // namespace Corvex::Zuzivaz
