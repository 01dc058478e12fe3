#include "game/events/pass/BPGoldenTicketChecker.h"

#include "engine/core/Random.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/events/BattlePassManager.h"
#include "game/events/pass/BattlePassAnimationControl.h"

namespace Corvex {

REGISTER_COMPONENT(BPGoldenTicketChecker)

namespace {

constexpr const char* animations[] = {"GoldenTicketIdle", "GoldenTicketStarParticle", "GoldenTicketActivateButtonJump",
                                      "GoldenTicketShine"};

}  // namespace

void BPGoldenTicketChecker::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, activeObject, disableObject, animationControl, animator);
    fields.AddMethod("PlayNextAnimation", &BPGoldenTicketChecker::PlayNextAnimation);
    fields.AddMethod("TriggerShineAnimation", &BPGoldenTicketChecker::TriggerShineAnimation);
}

void BPGoldenTicketChecker::OnCreate() { BattlePassManager::GetInstance()->onUpdateUI.Add(this, &BPGoldenTicketChecker::Refresh); }

void BPGoldenTicketChecker::Refresh() {
    activeObject->SetActive(BattlePassManager::GetInstance()->IsGolden());
    disableObject->SetActive(!BattlePassManager::GetInstance()->IsGolden());
}

// Keeps the golden ticket moving: each of its animations calls this at its end. The same animation never plays twice in a row.
void BPGoldenTicketChecker::PlayNextAnimation() {
    const int count = static_cast<int>(std::size(animations));
    int next = Engine::Random::Range(0, count);
    if (animations[next] == lastAnimation) next = (next + Engine::Random::Range(1, count)) % count;   // any of the others
    lastAnimation = animations[next];
    animator->Play(lastAnimation);
}

void BPGoldenTicketChecker::TriggerShineAnimation() { animationControl->PlayAllShine(); }

}  // namespace Corvex
