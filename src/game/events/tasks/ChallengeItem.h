#pragma once

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "game/events/tasks/Challenge.h"

namespace Engine {
class Button;
}

namespace Corvex::Zuzivaz {

// A task in a list: how far the player has come, or the gift that he can take now.
class ChallengeItem : public Engine::Component {
public:
    void Init(const std::shared_ptr<Challenge>& newChallenge, int newIndex);
    void UpdateProgress();

    static Engine::Event<ChallengeType> challengeRequested;   // to be shown levels for it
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
