#pragma once

#include "game/widgets/layout/IResizable.h"

namespace Corvex::Zuzivaz {

// Measures once how this screen differs from the one that everything is drawn for. Whoever lays itself out by that reads
// it a frame after starting; until then all of it is 0. The canvas itself fits any shape.
class CanvasScalerInitializer : public Engine::Component, public IResizable {
public:
    static constexpr float magicHeightFactor = 1.0345103f;

    // Bands that notches and system bars cover, in canvas units.
    static float GetTopOffset() { return topOffset; }
    static float GetBottomOffset() { return bottomOffset; }

    static float GetRealScreenFactor() { return realScreenFactor; }   // width / height
    static float GetScaleFactor() { return scaleFactor; }             // the same against the reference: 0.8 is narrow
    static float GetHeightDif() { return heightDif; }                 // what a narrow screen has more, in canvas units
    static bool HasAbnormRes() { return hasAbnormRes; }               // narrower than the reference

    void ResizeUI() override;

protected:
    void OnStart() override { ResizeUI(); }
    void OnUpdate() override;

private:
    static Engine::Vector2 measured;   // pixels
    static float topOffset, bottomOffset, realScreenFactor, scaleFactor, heightDif;
    static bool hasAbnormRes;
};

}  // namespace Corvex::Zuzivaz
