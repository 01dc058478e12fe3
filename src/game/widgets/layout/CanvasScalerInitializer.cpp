#include "game/widgets/layout/CanvasScalerInitializer.h"

#include "engine/graphics/Canvas.h"
#include "engine/graphics/Screen.h"
#include "engine/scene/ComponentTypes.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(CanvasScalerInitializer)

Engine::Vector2 CanvasScalerInitializer::measured = {0, 0};
float CanvasScalerInitializer::topOffset = 0;
float CanvasScalerInitializer::bottomOffset = 0;
float CanvasScalerInitializer::aspectRatio = 0;
float CanvasScalerInitializer::relativeAspectRatio = 0;
float CanvasScalerInitializer::additionalHeight = 0;
bool CanvasScalerInitializer::isScreenNarrow = false;

// Updates the layout when the player has resized the window.
void CanvasScalerInitializer::OnUpdate() {
    if (measured != Engine::Screen::GetSize()) ResizeUI();
}

// Measures the screen, and stores the result in static fields. The parts of the interface read them to fit every screen. They were
// designed for a screen of the size `reference`.
void CanvasScalerInitializer::ResizeUI() {
    constexpr Engine::Vector2 reference = Engine::Canvas::referenceSize;
    const Engine::Vector2 screen = Engine::Screen::GetSize();
    measured = screen;   // OnUpdate() measures again if the size changes

    aspectRatio = screen.x / screen.y;
    relativeAspectRatio = aspectRatio / (reference.x / reference.y);
    isScreenNarrow = relativeAspectRatio < 1;
    const float heightAtReferenceWidth = reference.y / relativeAspectRatio;
    additionalHeight = heightAtReferenceWidth - reference.y;

    // The safe area is the part of the screen that no notch or system bar covers.
    const Engine::Rect safeArea = Engine::Screen::GetSafeArea();
    const bool isFullHeightSafe = safeArea.size.y == screen.y;
    bottomOffset = isFullHeightSafe ? 0 : safeArea.min.y / Engine::Canvas::GetScaleFactor();
    topOffset = isFullHeightSafe ? 0 : (screen.y - safeArea.GetMax().y) / Engine::Canvas::GetScaleFactor();
}

}  // namespace Corvex::Zuzivaz
