#pragma once

#include <vector>

#include "engine/graphics/Canvas.h"

namespace Corvex::Zuzivaz {

// Lifts canvases above everything else for an animation, and puts them back.
class ReorderCanvas : public Engine::Component {
public:
    void PutCanvasOnTop(const Engine::Canvas& animation);   // right below it
    void RecoverCanvas();

    void Describe(Engine::Fields& fields) override;

private:
    std::vector<Engine::Handle<Engine::Canvas>> canvases;
};

}  // namespace Corvex::Zuzivaz
