#include "game/maps/NewLevelStar.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex {

REGISTER_COMPONENT(NewLevelStar)

// After a won level, the player sees how their new stars fly to the button of the level on the map. XML files define these
// animations. This function lists the names that the files can use. When a star hits the button, its animation calls one of the
// methods.
void NewLevelStar::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, animator);   // the files can set this field
    fields.AddMethod("OnHit", &NewLevelStar::OnHit);                 // a normal star
    fields.AddMethod("OnHitBlue", &NewLevelStar::OnHitBlue);         // a blue star, which counts for a tournament
    fields.AddMethod("OnHitsEOC", &NewLevelStar::OnHitAtFestival);   // "EOC" is the Lantern Festival, which follows the last city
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
