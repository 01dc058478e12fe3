#pragma once

#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "game/menu/EventBlock.h"

namespace Corvex {

// The day's wheel on the events page, until its free turn is taken.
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
    Engine::Handle<Engine::Button> spinButton, playButton;   // for whoever lacks stars
    Engine::Handle<Engine::SceneObject> lockedRenderer;   // until the backend has answered
    Engine::Handle<Engine::SceneObject> starImage;        // the turn is paid for
    Engine::Handle<Engine::Text> starText, description;
};

}  // namespace Corvex
