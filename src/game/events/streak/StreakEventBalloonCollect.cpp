#include "game/events/streak/StreakEventBalloonCollect.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(StreakEventBalloonCollect)

void StreakEventBalloonCollect::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, animator);
    fields.AddMethod("OnHit", &StreakEventBalloonCollect::OnHit);
}

void StreakEventBalloonCollect::ShowAnim(std::function<void()> onHit, bool onMap) {
    hit = std::move(onHit);
    animator->SetEnabled(true);
    animator->SetTrigger(onMap ? "showBalloonMap" : "showBalloon");
}

void StreakEventBalloonCollect::Hide() {
    animator->SetEnabled(false);
    Activate(false);
}

void StreakEventBalloonCollect::OnHit() {
    if (hit) hit();
}

}  // namespace Corvex::Zuzivaz
