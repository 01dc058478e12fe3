#pragma once

#include "engine/graphics/Particles.h"
#include "game/foundation/commands/CommandQueue.h"
#include "game/foundation/commands/Holders.h"

namespace Corvex::Zuzivaz {

class GameController;
class GameUIManager;

// One of the droplets that come out of a combo tile. It flies to the combo counter and turns there until the combo is over,
// or until the next combo tile creates new droplets.
class ComboDroplet : public Engine::Component {
public:
    void FlyUpAndOut(GameController& controller, GameUIManager& ui, int index, int count);
    void FlyToTarget(int index, int count);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;
    void OnDestroy() override;

private:
    CommandLibrary::CommandDelegate MovePictureOutAndBack(float degrees) const;
    void Vanish();

    Engine::Handle<Engine::Transform> subMovementTrans;   // child object that moves outwards first, and then back
    Engine::Handle<Engine::Trail> trail;
    float explosionScale = 1, explosionDistance = 0, explosionTime = 0;
    float explosionExtensionDistance = 0, explosionExtensionTime = 0;   // second, slower part of the movement outwards
    float explosionMoveBackTime = 0;
    float moveToTargetDelay = 0, targetDistance = 0;

    Engine::Handle<GameController> gameController;
    CommandLibrary::Token cameraUse;
    Engine::Vector3 targetPosition = {0, 0, 0};
    CommandLibrary::CommandQueue queue;
};

}  // namespace Corvex::Zuzivaz
