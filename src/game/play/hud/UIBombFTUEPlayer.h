#pragma once

#include <vector>

#include "engine/graphics/Image.h"

namespace Corvex::Zuzivaz {

// Plays pictures one after another, over and over, for the bomb's tutorial. It goes on while the game is paused.
class UIBombFTUEPlayer : public Engine::Component {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnEnable() override { StartRoutine(Play()); }

private:
    Engine::Routine Play();

    std::vector<Engine::SpriteRef> animationSprites;
    std::vector<float> animationWaits;   // seconds that the picture after this one is seen; the last one is seen twice
    Engine::Handle<Engine::Image> image;
};

}  // namespace Corvex::Zuzivaz
