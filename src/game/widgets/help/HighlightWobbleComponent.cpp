#include "game/widgets/help/HighlightWobbleComponent.h"

#include "engine/scene/ComponentTypes.h"
#include "game/foundation/commands/Commands.h"

namespace Corvex::Zuzivaz {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using CommandLibrary::Ease;

REGISTER_COMPONENT(HighlightWobbleComponent)

namespace {

CommandEnumerator Pulse(Engine::Transform& place, Engine::Vector3& restingScale) {
    restingScale = place.GetLocalScale();
    for (int i = 0; i < 2; ++i) {
        co_yield Commands::ScaleTo(place, restingScale * 1.1f, 0.1, Ease::InOutSin());
        co_yield Commands::ScaleTo(place, restingScale, 0.1, Ease::InOutSin());
    }
}

}  // namespace

void HighlightWobbleComponent::SetWobbleOffset(float seconds) {
    if (std::exchange(wobbleOffset, seconds) <= 0 && seconds > 0 && IsActiveAndEnabled()) StartWobble();
}

void HighlightWobbleComponent::OnEnable() {
    if (wobbleOffset > 0) StartWobble();
}

void HighlightWobbleComponent::OnDisable() {
    if (wobble.IsRunning()) GetTransform().SetLocalScale(restingScale);
    wobble.Stop();
}

void HighlightWobbleComponent::StartWobble() {
    wobble.Stop();
    restingScale = GetTransform().GetLocalScale();
    wobble = Commands::RunOn(
        Commands::RepeatForever(Commands::WaitForSeconds(wobbleOffset),
                                Commands::Routine([this] { return Pulse(GetTransform(), restingScale); })),
        *this);
}

}  // namespace Corvex::Zuzivaz
