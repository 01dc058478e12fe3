#pragma once

#include "game/widgets/layout/IResizable.h"

// Components that keep interface parts clear of notches and system bars.
namespace Corvex::Zuzivaz {

// AdjustSafeArea() resizes the object to the safe area of the screen. If resizeAfterStart is set, this also happens
// automatically, one frame after the start. The object must be a direct child of the canvas.
class SafeAreaAdjustment : public Engine::Component {
public:
    void AdjustSafeArea();

    void Describe(Engine::Fields& fields) override;

protected:
    void OnStart() override;

private:
    Engine::Routine AdjustInNextFrame();

    bool resizeAfterStart = false;
};

// On narrow screens, shrinks an object so that it fills the safe area instead of the whole screen.
class MapSafeAreaAdjuster : public Engine::Component, public IResizable {
public:
    void ResizeUI() override;

protected:
    void OnStart() override { StartRoutine(ResizeInNextFrame(*this)); }
};

// On narrow screens, extends a background to the edges of the screen, although its parent only fills the safe area.
class SafeAreaDeadjuster : public Engine::Component, public IResizable {
public:
    void ResizeUI() override;

protected:
    void OnStart() override { StartRoutine(ResizeInNextFrame(*this)); }
};

}  // namespace Corvex::Zuzivaz
