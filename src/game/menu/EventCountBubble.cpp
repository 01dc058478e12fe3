#include "game/menu/EventCountBubble.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/scene/World.h"
#include "game/menu/PageEvents.h"

namespace Corvex {

REGISTER_COMPONENT(EventCountBubble)

void EventCountBubble::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, bubble, amountText); }

void EventCountBubble::OnStart() {
    const auto page = Engine::World::Get().FindComponent<PageEvents>(true);
    if (page) page->claimableUpdateTriggered.Add(this, &EventCountBubble::Show);
    Show(page ? page->GetClaimableCount() : 0);
}

void EventCountBubble::Show(int count) {
    bubble->SetActive(count > 0);
    amountText->SetText(fmt::to_string(count));
}

}  // namespace Corvex
