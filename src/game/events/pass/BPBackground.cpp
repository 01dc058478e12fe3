#include "game/events/pass/BPBackground.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex {

REGISTER_COMPONENT(BPBackground)

void BPBackground::Describe(Engine::Fields& fields) { AUTHORED(fields, highlightGO, topSeparatorGO, bottomSeparatorGO); }

// The background below the last stage has an `extraHeight`, so that players who scroll too far don't see its end.
void BPBackground::Show(const Look& look) {
    highlightGO->SetActive(look.isHighlighted);
    topSeparatorGO->SetActive(look.hasTopSeparator);
    bottomSeparatorGO->SetActive(look.hasBottomSeparator);
    if (look.extraHeight > 0) GetTransform().SetHeight(GetTransform().GetSize().y + look.extraHeight);
}

}  // namespace Corvex
