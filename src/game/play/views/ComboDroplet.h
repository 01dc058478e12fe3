#pragma once

#include "engine/graphics/Particles.h"
#include "game/foundation/commands/CommandQueue.h"
#include "game/foundation/commands/Holders.h"

namespace Corvex::Zuzivaz {

class GameController;
class GameUIManager;

// One of the droplets that burst out of a combo tile: it flies to the combo counter and spins there until the counter
// is done, or until the next combo sends its own.
class ComboDroplet : public Engine::Component {
public:
    void FlyUpAndOut(GameController& controller, GameUIManager& ui, int index, int count);
    void FlytoTarget(int index, int count);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;
    void OnDestroy() override;

private:
    void DestroyHelper();

    Engine::Handle<Engine::Transform> subMovementTrans;   // the child that bursts out and swings back
    Engine::Handle<Engine::Trail> trail;
    float explosionScale = 1, explosionDistance = 0, explosionTime = 0;
    float explosionExtensionDistance = 0, explosionExtensionTime = 0;   // a second, slower push
    float explosionMoveBackTime = 0;
    float moveToTargetDelay = 0, targetDistance = 0;

    Engine::Handle<GameController> gameController;
    CommandLibrary::Token specialCam;
    Engine::Vector3 targetTransform = {0, 0, 0};
    CommandLibrary::CommandQueue queue;
};

}  // namespace Corvex::Zuzivaz
