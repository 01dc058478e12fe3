#pragma once

#include "engine/text/Text.h"

namespace Corvex {

// The bubble on the button of the events page. It shows how many gifts the player can take there.
class EventCountBubble : public Engine::Component {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnStart() override;

private:
    void Show(int count);

    Engine::Handle<Engine::SceneObject> bubble;
    Engine::Handle<Engine::Text> amountText;
};

}  // namespace Corvex
