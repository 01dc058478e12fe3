#pragma once

#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "game/menu/EventBlock.h"

namespace Corvex {

// The daily wheel on the events page. It disappears when the player has used the free spin.
class EventBlockSpin : public EventBlock {
public:
    bool IsReached() const override;
    int GetFirstLevel() const override;
    void Refresh() override;
    int GetClaimableCount() const override;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    Engine::Handle<Engine::Button> spinButton, playButton;   // `playButton` is shown if the player needs more stars
    Engine::Handle<Engine::SceneObject> lockedRenderer;      // shown until the backend has answered
    Engine::Handle<Engine::SceneObject> starImage;           // shown if the player has enough stars
    Engine::Handle<Engine::Text> starText, description;
};

}  // namespace Corvex
