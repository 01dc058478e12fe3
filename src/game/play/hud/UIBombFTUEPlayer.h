#pragma once

#include <vector>

#include "engine/graphics/Image.h"

namespace Corvex::Zuzivaz {

// Shows pictures one after another in an endless loop, for the tutorial about bombs. The loop continues while the game is paused.
class UIBombFTUEPlayer : public Engine::Component {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnEnable() override { StartRoutine(Play()); }

private:
    Engine::Routine Play();

    std::vector<Engine::SpriteRef> animationSprites;
    // In seconds. animationWaits[0] is how long the second picture is visible, animationWaits[1] belongs to the third picture, and
    // so on. The last picture is visible for the sum of the last two values. The first picture is only shown if it is the only one.
    std::vector<float> animationWaits;
    Engine::Handle<Engine::Image> image;
};

}  // namespace Corvex::Zuzivaz
