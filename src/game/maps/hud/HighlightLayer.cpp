#include "game/maps/hud/HighlightLayer.h"

#include "engine/graphics/Canvas.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"
#include "game/foundation/commands/Commands.h"

namespace Corvex {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;

REGISTER_COMPONENT(HighlightLayer)

namespace {

constexpr float darknessAlpha = 0.62f;
constexpr double fadeDuration = 0.3;

}  // namespace

void HighlightLayer::Describe(Engine::Fields& fields) {
    AUTHORED(fields, explaination, backButton, darkness, frame);
}

void HighlightLayer::OnCreate() { backButton->clicked.Add(this, &HighlightLayer::OnBackButtonClicked); }

// The darkness lies in the map itself, so that what is raised above it shows.
void HighlightLayer::Show(const std::string& explanation, Engine::Transform& map) {
    GetObject().SetActive(true);
    explaination->SetText(explanation);
    darkness->GetObject().SetActive(true);
    darkness->GetTransform().SetParent(&map, false);
    darkness->SetSortingOrder(sortingOrder);
    darkness->SetAlpha(0);
    frame->GetTransform().SetLocalScale(Engine::Vector3(0));
}

CommandEnumerator HighlightLayer::Fade(bool isShown) {
    const auto ease = isShown ? CommandLibrary::Ease::OutBack() : CommandLibrary::Ease::InSin();
    if (darkness) {
        co_yield Commands::Parallel(Commands::AlphaTo(darkness, isShown ? darknessAlpha : 0, fadeDuration),
                                    Commands::ScaleTo(frame, isShown ? 1 : 0, fadeDuration, ease));
    }
    if (isShown) co_return;
    if (darkness) darkness->GetTransform().SetParent(&GetTransform(), false);
    if (darkness) darkness->GetObject().SetActive(false);
    GetObject().SetActive(false);
}

void HighlightLayer::OnBackButtonClicked() {
    if (const auto action = std::exchange(closeAction, nullptr)) action();
}

}  // namespace Corvex
