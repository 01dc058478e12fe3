#include "game/events/pass/BPBackground.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex {

REGISTER_COMPONENT(BPBackground)

void BPBackground::Describe(Engine::Fields& fields) { AUTHORED(fields, highlightGO, topSeparatorGO, bottomSeparatorGO); }

void BPBackground::Show(bool highlight, bool topSeparator, bool bottomSeparator, float extraHeight) {
    highlightGO->SetActive(highlight);
    topSeparatorGO->SetActive(topSeparator);
    bottomSeparatorGO->SetActive(bottomSeparator);
    if (extraHeight > 0) GetTransform().SetHeight(GetTransform().GetSize().y + extraHeight);
}

}  // namespace Corvex
