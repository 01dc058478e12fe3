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
    LIST_FIELDS(fields, explanationText, backButton, darkLayerTemplate, frame);
}

// The map can highlight some levels, for example those in which the player can win stars. Everything else on the map is dark then,
// and a frame shows an explanation. Prepares both, but keeps them invisible until Fade() is called.
void HighlightLayer::Prepare(const std::string& explanation, Engine::Transform& map) {
    GetObject().SetActive(true);
    explanationText->SetText(explanation);
    // The layer that darkens the map is a part of it. So it can be below the highlighted levels, and disappears with the map.
    darkLayer = &SceneObject::Instantiate(darkLayerTemplate, &map);
    darkLayer->GetObject().SetActive(true);
    darkLayer->SetSortingOrder(sortingOrder);   // highlighted levels have a higher order, so they are drawn above the layer
    darkLayer->SetAlpha(0);
    frame->GetTransform().SetLocalScale(Engine::Vector3(0));
}

// While some levels on the map are highlighted, everything else on the map is dark, and a frame shows an explanation. Lets the
// darkness and the frame appear or disappear.
CommandEnumerator HighlightLayer::Fade(bool isShown) {
    isWanted = isShown;
    const auto fadingLayer = darkLayer;   // `darkLayer` changes if other levels are highlighted during this fade
    const bool isLayerVisible = fadingLayer && fadingLayer->GetObject().IsActive();
    if (isLayerVisible) {   // runs on the layer itself, so that the animation stops if the map is destroyed
        Commands::RunOn(Commands::AlphaTo(fadingLayer, isShown ? darknessAlpha : 0, fadeDuration), *fadingLayer);
    }
    const auto ease = isShown ? CommandLibrary::Ease::OutBack() : CommandLibrary::Ease::InSin();
    co_yield Commands::ScaleTo(frame, isShown ? 1 : 0, fadeDuration, ease);
    if (isShown) co_return;
    if (fadingLayer) fadingLayer->GetObject().Destroy();
    const bool wasShownAgain = isWanted;   // other levels were highlighted during this fade, and need the frame
    if (!wasShownAgain) GetObject().SetActive(false);
}

}  // namespace Corvex
