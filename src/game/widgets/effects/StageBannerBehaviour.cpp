#include "game/widgets/effects/StageBannerBehaviour.h"

#include "engine/scene/ComponentTypes.h"
#include "game/foundation/commands/Commands.h"

namespace Corvex {

using CommandLibrary::Commands;

REGISTER_COMPONENT(StageBannerBehaviour)

void StageBannerBehaviour::OnCreate() {
    animator = GetComponentInChildren<Engine::Animator>(true);
    text = GetComponentInChildren<Engine::Text>(true);
}

// Shows a banner with a few words, for example "YOU WON", and waits until it has disappeared. `trigger` starts the animation in
// which it appears and disappears.
StageBannerBehaviour::Steps StageBannerBehaviour::Animate(std::string words, std::string trigger) {
    const auto isHidden = [this] { return IsHidden(); };
    const auto isVisible = [this] { return !IsHidden(); };
    co_yield Commands::WaitWhile(isVisible);   // this may still be the previous banner
    text->SetText(words);
    animator->SetTrigger(trigger);
    co_yield Commands::WaitWhile(isHidden);   // the animation doesn't start at once
    co_yield Commands::WaitWhile(isVisible);
}

}  // namespace Corvex
