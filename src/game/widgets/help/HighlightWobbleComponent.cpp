#include "game/widgets/help/HighlightWobbleComponent.h"

#include "engine/scene/ComponentTypes.h"
#include "game/foundation/commands/Commands.h"

namespace Corvex::Zuzivaz {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using CommandLibrary::Ease;

REGISTER_COMPONENT(HighlightWobbleComponent)

namespace {

// Enlarges an object twice for a moment. Stores its normal size in restingScale, so that StopWobble() can restore it.
CommandEnumerator Pulse(Engine::Transform& pulsing, Engine::Vector3& restingScale) {
    restingScale = pulsing.GetLocalScale();
    for (int i = 0; i < 2; ++i) {
        co_yield Commands::ScaleTo(pulsing, restingScale * 1.1f, 0.1, Ease::InOutSin());
        co_yield Commands::ScaleTo(pulsing, restingScale, 0.1, Ease::InOutSin());
    }
}

}  // namespace

void HighlightWobbleComponent::SetPauseSeconds(float seconds) {
    const bool wasOff = wobbleOffset <= 0;
    wobbleOffset = seconds;
    if (wasOff && seconds > 0 && IsActiveAndEnabled()) StartWobble();
}

void HighlightWobbleComponent::OnEnable() {
    if (wobbleOffset > 0) StartWobble();
}

void HighlightWobbleComponent::StopWobble() {
    if (wobble.IsRunning()) GetTransform().SetLocalScale(restingScale);   // the object may be enlarged now
    wobble.Stop();
}

// Draws attention to the object: it pulses again and again, with a pause of wobbleOffset seconds.
void HighlightWobbleComponent::StartWobble() {
    StopWobble();
    restingScale = GetTransform().GetLocalScale();
    const auto pulse = Commands::Routine([this] { return Pulse(GetTransform(), restingScale); });
    wobble = Commands::RunOn(Commands::RepeatForever(Commands::WaitForSeconds(wobbleOffset), pulse), *this);
}

}  // namespace Corvex::Zuzivaz
