#include "game/maps/NewLevelStar.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex {

REGISTER_COMPONENT(NewLevelStar)

// Makes members available to XML files under these names. The animation of a new star calls the methods at the moment when the star
// hits the button of its level.
void NewLevelStar::Describe(Engine::Fields& fields) {
    AUTHORED(fields, animator);
    fields.AddMethod("OnHit", &NewLevelStar::OnHit);
    fields.AddMethod("OnHitBlue", &NewLevelStar::OnHitBlue);           // for blue stars, which count for a tournament
    fields.AddMethod("OnHitsEOC", &NewLevelStar::OnHitAtFestival);     // at the Lantern Festival, which follows the last city
}

// Shows how a new star flies to the button of its level. When it hits the button, the animation calls Hit(), which calls onHit().
void NewLevelStar::Show(const std::string& trigger, Actions& actions, int index, Action onHit) {
    const int place = std::clamp(index, 0, 2);
    animator->SetTrigger(trigger + std::to_string(place + 1));
    actions[place] = std::move(onHit);
}

void NewLevelStar::Hit(const Actions& actions, int index) {
    if (const Action& action = actions[std::clamp(index, 0, 2)]) action();
}

}  // namespace Corvex
