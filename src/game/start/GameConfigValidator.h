#pragma once

#include "engine/scene/Component.h"

namespace Corvex {

// Tells the player when the game is under maintenance or has a newer version. It does so once.
class GameConfigValidator : public Engine::Component {
protected:
    void OnStart() override;

private:
    void CheckUpdate();
};

}  // namespace Corvex
