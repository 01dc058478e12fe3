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

// Measures the screen. Other components read the result to adapt their layout to narrow screens, notches and system bars.
void CanvasScalerInitializer::ResizeUI() {
    constexpr Engine::Vector2 reference = Engine::Canvas::referenceSize;   // the layout was designed for this size
    const Engine::Vector2 screen = Engine::Screen::GetSize();
    measured = screen;   // OnUpdate() measures again if the size changes
    const Engine::Rect safeArea = Engine::Screen::GetSafeArea();

    aspectRatio = screen.x / screen.y;
    relativeAspectRatio = aspectRatio / (reference.x / reference.y);
    isScreenNarrow = relativeAspectRatio < 1;
    additionalHeight = reference.y / relativeAspectRatio - reference.y;

    const bool isFullHeightSafe = safeArea.size.y == screen.y;   // there is no notch or system bar
    bottomOffset = isFullHeightSafe ? 0 : safeArea.min.y / Engine::Canvas::GetScaleFactor();
    topOffset = isFullHeightSafe ? 0 : (screen.y - safeArea.GetMax().y) / Engine::Canvas::GetScaleFactor();
}

}  // namespace Corvex::Zuzivaz
