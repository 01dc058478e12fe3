#pragma once

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "game/events/tasks/Challenge.h"

namespace Engine {
class Button;
}

namespace Corvex::Zuzivaz {

// A daily task in a list. Shows the player's progress, or a button to claim the reward.
class ChallengeItem : public Engine::Component {
public:
    void Init(const std::shared_ptr<Challenge>& newChallenge, int newIndex);
    void UpdateProgress();

    // Fired when the player wants to find levels in which they can complete the task.
    static Engine::Event<ChallengeType> challengeRequested;
    void OnFindButtonPressed();

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    void OnPressed();

    Engine::Handle<Engine::Text> description, progressText;
    Engine::Handle<Engine::Image> image, giftTop, giftBottom, progress;
    Engine::Handle<Engine::Button> claimButton, findButton;
    std::shared_ptr<Challenge> challenge;
};

}  // namespace Corvex::Zuzivaz
