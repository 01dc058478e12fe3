#pragma once

#include <vector>

#include "engine/graphics/Canvas.h"

namespace Corvex::Zuzivaz {

// Draws canvases above everything else during an animation, and restores their order afterwards.
class ReorderCanvas : public Engine::Component {
public:
    void RaiseUpTo(const Engine::Canvas& animation);   // draws the canvases directly below `animation`
    void RecoverCanvas();

    void Describe(Engine::Fields& fields) override;

private:
    std::vector<Engine::Handle<Engine::Canvas>> canvases;
};

}  // namespace Corvex::Zuzivaz
