#pragma once

#include "engine/text/Text.h"

namespace Corvex {

// Stands on the button of the events page: how many gifts wait there.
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
