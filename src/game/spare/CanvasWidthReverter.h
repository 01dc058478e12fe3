#pragma once

#include "game/widgets/layout/IResizable.h"

namespace Corvex::Zuzivaz {

// Scales an object so that it is as wide as on the reference screen.
class CanvasWidthReverter : public Engine::Component, public IResizable {
public:
    void ResizeUI() override;
    void Describe(Engine::Fields& fields) override;

protected:
    void OnStart() override { StartRoutine(ResizeInNextFrame(*this)); }

private:
    bool keepY = false;
};

}  // namespace Corvex::Zuzivaz
