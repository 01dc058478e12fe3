#include "game/events/pass/BPBackground.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex {

REGISTER_COMPONENT(BPBackground)

void BPBackground::Describe(Engine::Fields& fields) { AUTHORED(fields, highlightGO, topSeparatorGO, bottomSeparatorGO); }

// `highlight` marks the player's current stage. The background below the last stage gets `extraHeight`, so that players who scroll
// too far don't see its end.
void BPBackground::Show(bool highlight, bool topSeparator, bool bottomSeparator, float extraHeight) {
    highlightGO->SetActive(highlight);
    topSeparatorGO->SetActive(topSeparator);
    bottomSeparatorGO->SetActive(bottomSeparator);
    if (extraHeight > 0) GetTransform().SetHeight(GetTransform().GetSize().y + extraHeight);
}

}  // namespace Corvex
