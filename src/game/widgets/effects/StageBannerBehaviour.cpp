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

StageBannerBehaviour::Steps StageBannerBehaviour::Animate(std::string words, std::string trigger) {
    co_yield Commands::WaitWhile([this] { return !IsHidden(); });
    text->SetText(words);
    animator->SetTrigger(trigger);
    co_yield Commands::WaitWhile([this] { return IsHidden(); });
    co_yield Commands::WaitWhile([this] { return !IsHidden(); });
}

}  // namespace Corvex
