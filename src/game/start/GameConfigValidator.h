#pragma once

#include "engine/scene/Component.h"

namespace Corvex {

class GameConfigBehaviour;

// Tells the player when the game is under maintenance or has a newer version. It does so once.
class GameConfigValidator : public Engine::Component {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnStart() override;

private:
    Engine::Routine WaitForLoader();
    void CheckUpdate();

    Engine::Handle<GameConfigBehaviour> gameConfig;
};

}  // namespace Corvex
