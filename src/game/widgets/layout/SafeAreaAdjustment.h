#pragma once

#include "game/widgets/layout/IResizable.h"

// Components that keep interface parts clear of notches and system bars.
namespace Corvex::Zuzivaz {

// Spans the safe area of its canvas, which it lies in directly.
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

// On narrow screens: insets what fills the screen.
class MapSafeAreaAdjuster : public Engine::Component, public IResizable {
public:
    void ResizeUI() override;

protected:
    void OnStart() override { StartRoutine(ResizeInNextFrame(*this)); }
};

// The reverse, for backgrounds within something inset: they reach the edges of the screen again.
class SafeAreaDeadjuster : public Engine::Component, public IResizable {
public:
    void ResizeUI() override;

protected:
    void OnStart() override { StartRoutine(ResizeInNextFrame(*this)); }
};

}  // namespace Corvex::Zuzivaz
