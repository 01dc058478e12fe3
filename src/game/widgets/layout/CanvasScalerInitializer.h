#pragma once

#include "game/widgets/layout/IResizable.h"

namespace Corvex::Zuzivaz {

// Compares the screen with the reference screen for which the layout was designed. All values are 0 at first, so read them one
// frame after the start, for example with ResizeInNextFrame().
class CanvasScalerInitializer : public Engine::Component, public IResizable {
public:
    static constexpr float magicHeightFactor = 1.0345103f;

    // Height of the areas that notches and system bars cover, in canvas units.
    static float GetTopOffset() { return topOffset; }
    static float GetBottomOffset() { return bottomOffset; }

    static float GetAspectRatio() { return aspectRatio; }                   // width / height
    static float GetRelativeAspectRatio() { return relativeAspectRatio; }   // divided by the aspect ratio of the reference screen
    static float GetAdditionalHeight() { return additionalHeight; }         // of narrow screens, in canvas units
    static bool IsScreenNarrow() { return isScreenNarrow; }                 // whether the screen is narrower than the reference

    void ResizeUI() override;

protected:
    void OnStart() override { ResizeUI(); }
    void OnUpdate() override;

private:
    static Engine::Vector2 measured;   // size of the screen in pixels when it was last measured
    static float topOffset, bottomOffset, aspectRatio, relativeAspectRatio, additionalHeight;
    static bool isScreenNarrow;
};

}  // namespace Corvex::Zuzivaz
