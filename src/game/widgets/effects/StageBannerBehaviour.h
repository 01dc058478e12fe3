#pragma once

#include "engine/animation/Animator.h"
#include "engine/text/Text.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex {

// Shows banners with a few words. Each coroutine waits until the previous banner has disappeared,
// and ends when its own banner has disappeared.
class StageBannerBehaviour : public Engine::Component {
public:
    using Steps = CommandLibrary::CommandEnumerator;

    Steps TriggerWon() { return Animate("YOU WON", "win"); }
    Steps TriggerLost() { return Animate("YOU LOST", "fail"); }
    Steps TriggerIndex(int index) { return Animate("STAGE " + std::to_string(index + 1), "nextStage"); }

protected:
    void OnCreate() override;

private:
    Steps Animate(std::string words, std::string trigger);
    bool IsHidden() const { return animator->GetState() == "StageBannerHidden"; }

    Engine::Handle<Engine::Animator> animator;
    Engine::Handle<Engine::Text> text;
};

}  // namespace Corvex
