#include "game/maps/hud/HighlightLayer.h"

#include "engine/graphics/Canvas.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"
#include "game/foundation/commands/Commands.h"

namespace Corvex {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using Engine::SceneObject;

REGISTER_COMPONENT(HighlightLayer)

namespace {

constexpr float darknessAlpha = 0.62f;

}  // namespace

void HighlightLayer::Describe(Engine::Fields& fields) {
    AUTHORED(fields, explanationText, backButton, darkLayerTemplate, frame);
}

// Prepares a dark layer that covers a city's map except for highlighted levels, and a frame with an explanation. Both are invisible
// until Fade() is called. The layer is a child of the map, so that levels can be drawn above it, and it disappears with the map.
void HighlightLayer::Prepare(const std::string& explanation, Engine::Transform& map) {
    GetObject().SetActive(true);
    explanationText->SetText(explanation);
    darkLayer = &SceneObject::Instantiate(darkLayerTemplate, &map);
    darkLayer->GetObject().SetActive(true);
    darkLayer->SetSortingOrder(sortingOrder);   // highlighted levels have a higher one
    darkLayer->SetAlpha(0);
    frame->GetTransform().SetLocalScale(Engine::Vector3(0));
}

// While levels are highlighted, the map around them is dark, and a frame shows an explanation. Shows or hides both with an
// animation.
CommandEnumerator HighlightLayer::Fade(bool isShown) {
    isWanted = isShown;
    const auto ease = isShown ? CommandLibrary::Ease::OutBack() : CommandLibrary::Ease::InSin();
    const auto darkness = darkLayer;   // Prepare() replaces `darkLayer` if other levels are highlighted during this fade
    const bool isDarknessActive = darkness && darkness->GetObject().IsActive();
    if (isDarknessActive) {   // runs on `darkness`, so that the animation stops if the map is destroyed
        Commands::RunOn(Commands::AlphaTo(darkness, isShown ? darknessAlpha : 0, fadeDuration), *darkness);
    }
    co_yield Commands::ScaleTo(frame, isShown ? 1 : 0, fadeDuration, ease);
    if (isShown) co_return;
    if (darkness) darkness->GetObject().Destroy();
    const bool wasShownAgain = isWanted;   // by another call, during this fade
    if (!wasShownAgain) GetObject().SetActive(false);
}

}  // namespace Corvex
