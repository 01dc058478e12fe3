#pragma once

#include "engine/text/Text.h"

namespace Corvex {

// A badge on the shop's button. It is visible while players who have never paid can get gold for a video.
class StoreCountBubble : public Engine::Component {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    void Refresh();

    Engine::Handle<Engine::SceneObject> bubble;
    Engine::Handle<Engine::Text> amountText;
};

}  // namespace Corvex
