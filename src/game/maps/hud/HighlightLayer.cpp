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
    AUTHORED(fields, explaination, backButton, darkness, frame);
}

// The dark layer is a child of the map, so that highlighted objects can be drawn above it. It also
// disappears together with the map.
void HighlightLayer::Show(const std::string& explanation, Engine::Transform& map) {
    GetObject().SetActive(true);
    explaination->SetText(explanation);
    shade = &SceneObject::Instantiate(darkness, &map);
    shade->GetObject().SetActive(true);
    shade->SetSortingOrder(sortingOrder);
    shade->SetAlpha(0);
    frame->GetTransform().SetLocalScale(Engine::Vector3(0));
}

CommandEnumerator HighlightLayer::Fade(bool isShown) {
    isWanted = isShown;
    const auto ease = isShown ? CommandLibrary::Ease::OutBack() : CommandLibrary::Ease::InSin();
    const auto ownShade = shade;
    const bool isSeen = ownShade && ownShade->GetObject().IsActive();
    if (isSeen) {   // runs on the dark layer, so that the animation stops if the layer is destroyed
        Commands::RunOn(Commands::AlphaTo(ownShade, isShown ? darknessAlpha : 0, fadeDuration), *ownShade);
    }
    co_yield Commands::ScaleTo(frame, isShown ? 1 : 0, fadeDuration, ease);
    if (isShown) co_return;
    if (ownShade) ownShade->GetObject().Destroy();
    if (!isWanted) GetObject().SetActive(false);   // otherwise the layer was shown again meanwhile
}

}  // namespace Corvex
