#include "game/widgets/help/ScrollHelpPageIndicator.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/commands/Commands.h"

namespace Corvex {

using CommandLibrary::Commands;

REGISTER_COMPONENT(ScrollHelpPageIndicator)

void ScrollHelpPageIndicator::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, activeImg, rectTransform, showUpTime); }

void ScrollHelpPageIndicator::OnCreate() {
    if (!rectTransform) rectTransform = GetTransform();
}

// There is a dot for each page, and the dot of the visible page lights up. Shows the light (`activeImg`) with an `alpha` of 1, and
// hides it with 0.
void ScrollHelpPageIndicator::FadeTo(float alpha) {
    if (targetAlpha == alpha) return;   // this function is called in every frame while the pages move
    targetAlpha = alpha;
    fade.Stop();
    fade = Commands::RunOn(Commands::AlphaTo(activeImg, alpha, showUpTime), *this);
}

}  // namespace Corvex
