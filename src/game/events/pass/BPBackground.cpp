#include "game/events/pass/BPBackground.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex {

REGISTER_COMPONENT(BPBackground)

void BPBackground::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, highlightGO, topSeparatorGO, bottomSeparatorGO); }

void BPBackground::Show(const Look& look) {
    highlightGO->SetActive(look.isHighlighted);
    topSeparatorGO->SetActive(look.hasTopSeparator);
    bottomSeparatorGO->SetActive(look.hasBottomSeparator);
}

void BPBackground::AddHeight(float height) { GetTransform().SetHeight(GetTransform().GetSize().y + height); }

}  // namespace Corvex
