#pragma once

#include "engine/core/Clock.h"
#include "engine/text/Text.h"
#include "game/widgets/sprites/SpriteGroup.h"

namespace Corvex {

// Marks a button of the bottom bar while there is an event on the button's page, and shows how much time is left.
class BottomUiEventContainer : public Engine::Component {
public:
    struct EventConfig {
        bool hasTime = false, hasBubble = false;
        Engine::UtcTime expiration = {};
    };
    void SetUpEvent(const EventConfig& config);

    float GetAlpha() const { return spriteGroup ? spriteGroup->GetAlpha() : 1; }
    void SetAlpha(float alpha);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnEnable() override { CheckTime(); }

private:
    void CheckTime();
    Engine::Routine CountDown();

    Engine::Handle<Engine::Text> timeText;
    Engine::Handle<Engine::SceneObject> timeGo, bubbleGo;
    Engine::Handle<SpriteGroup> spriteGroup;
    Engine::UtcTime expiration = {};
    bool hasTime = false;
    Engine::RunningRoutine countdown;
};

}  // namespace Corvex
