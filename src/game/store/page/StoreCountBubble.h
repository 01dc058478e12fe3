#pragma once

#include "engine/text/Text.h"

namespace Corvex {

// Stands on the shop's button while a video pays gold there, for players who have never paid.
class StoreCountBubble : public Engine::Component {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    void Recount();

    Engine::Handle<Engine::SceneObject> bubble;
    Engine::Handle<Engine::Text> amountText;
};

}  // namespace Corvex
