#include "game/widgets/effects/SnowGlobeItem.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex {

REGISTER_COMPONENT(SnowGlobeItem)

void SnowGlobeItem::GlobeItem::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, isDefault, retryCount, globeGOs);
}

void SnowGlobeItem::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, globeItems, globeAnimator);
}

const SnowGlobeItem::GlobeItem* SnowGlobeItem::FindItem(int retryCount) const {
    auto found = std::ranges::find(globeItems, retryCount, &GlobeItem::retryCount);
    if (found == globeItems.end()) found = std::ranges::find(globeItems, true, &GlobeItem::isDefault);
    return found == globeItems.end() ? nullptr : &*found;
}

// Shows how much the first win of a level is worth: the more often the player has tried it, the simpler the snow globe looks.
void SnowGlobeItem::UpdateGlobe(int retryCount) {
    const GlobeItem* suitableLook = FindItem(retryCount);
    for (const GlobeItem& look : globeItems) {
        for (auto& object : look.globeGOs) object->SetActive(&look == suitableLook);
    }
    Play("Idle");
}

void SnowGlobeItem::Play(std::string_view state, float speed) {
    if (!globeAnimator) return;
    globeAnimator->speed = speed;
    globeAnimator->Play(state);
}

}  // namespace Corvex
