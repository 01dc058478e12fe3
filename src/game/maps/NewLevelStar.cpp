#include "game/maps/NewLevelStar.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex {

REGISTER_COMPONENT(NewLevelStar)

// Lists what templates and animations can use. A star's animation calls one of the methods when the star hits its level's button.
void NewLevelStar::Describe(Engine::Fields& fields) {
    AUTHORED(fields, animator);
    fields.AddMethod("OnHit", &NewLevelStar::OnHit);
    fields.AddMethod("OnHitBlue", &NewLevelStar::OnHitBlue);
    fields.AddMethod("OnHitsEOC", &NewLevelStar::OnHitAtFestival);   // EOC: end of content, after the last city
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
