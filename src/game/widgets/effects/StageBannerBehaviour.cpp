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

// Shows a banner with a few words, and waits until it has disappeared.
StageBannerBehaviour::Steps StageBannerBehaviour::Animate(std::string words, std::string trigger) {
    co_yield Commands::WaitWhile([this] { return !IsHidden(); });   // the previous banner may still be visible
    text->SetText(words);
    animator->SetTrigger(trigger);
    co_yield Commands::WaitWhile([this] { return IsHidden(); });    // the animation hasn't started yet
    co_yield Commands::WaitWhile([this] { return !IsHidden(); });
}

}  // namespace Corvex
