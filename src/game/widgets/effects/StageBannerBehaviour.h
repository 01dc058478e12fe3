#pragma once

#include "engine/animation/Animator.h"
#include "engine/text/Text.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex {

// A banner with a few words, for a queue that goes on once it has passed. Two of them never overlap.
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
