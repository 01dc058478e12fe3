#include "game/maps/NewLevelStar.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex {

REGISTER_COMPONENT(NewLevelStar)

void NewLevelStar::Describe(Engine::Fields& fields) {
    AUTHORED(fields, animator);
    fields.Method("OnHit", &NewLevelStar::OnHit);
    fields.Method("OnHitBlue", &NewLevelStar::OnHitBlue);
    fields.Method("OnHitsEOC", &NewLevelStar::OnHitsEOC);
}

void NewLevelStar::Show(const std::string& trigger, Actions& actions, int index, Action onHit) {
    const int place = std::clamp(index, 0, 2);
    animator->SetTrigger(trigger + std::to_string(place + 1));
    actions[place] = std::move(onHit);
}

void NewLevelStar::Hit(const Actions& actions, int index) {
    if (const Action& action = actions[std::clamp(index, 0, 2)]) action();
}

}  // namespace Corvex
