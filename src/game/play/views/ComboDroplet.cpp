#include "game/play/views/ComboDroplet.h"

#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/logging/Assert.h"
#include "game/play/GameController.h"
#include "game/play/hud/ComboCounterView.h"
#include "game/play/hud/GameUIManager.h"
#include "game/play/views/SpecialTileView.h"

namespace Corvex::Zuzivaz {

using CommandLibrary::Commands;
using CommandLibrary::Ease;
using Engine::Vector3;

REGISTER_COMPONENT(ComboDroplet)

void ComboDroplet::Describe(Engine::Fields& fields) {
    AUTHORED(fields, subMovementTrans, trail, explosionScale, explosionDistance, explosionTime,
             explosionExtensionDistance, explosionExtensionTime, explosionMoveBackTime, moveToTargetDelay,
             targetDistance);
}

void ComboDroplet::OnCreate() {
    Assertions::Assert::IsNotNull(subMovementTrans, "subMovementTrans");
    SpecialTileView::newComboEffectTriggered.Add(this, &ComboDroplet::Vanish);
    ComboCounterView::comboAnimationEnded.Add(this, &ComboDroplet::Vanish);
}

void ComboDroplet::OnDestroy() {
    queue = {};
    cameraUse = nullptr;
    SpecialTileView::newComboEffectTriggered.Remove(this, &ComboDroplet::Vanish);
    ComboCounterView::comboAnimationEnded.Remove(this, &ComboDroplet::Vanish);
}

void ComboDroplet::Vanish() { GetObject().Destroy(); }

// `index` is the number of this droplet, from 0 to `count` - 1. The droplet is drawn by the effects camera, which doesn't zoom in
// with the board.
void ComboDroplet::FlyUpAndOut(GameController& controller, GameUIManager& ui, int index, int count) {
    gameController = controller;
    cameraUse = ui.UseEffectsCamera();   // a token that keeps the camera on
    const Engine::Vector2 onScreen = ui.GetMainCam()->WorldToScreen(ui.GetComboDropletTarget()->GetPosition());
    targetPosition = ui.GetEffectsCamera()->ScreenToWorld(onScreen);
    FlyToTarget(index, count);
}

// The droplets burst apart in all directions, and meet again at the combo counter. For this, each droplet flies to the counter,
// while its picture, a child object, moves outwards and back. Then the pictures circle around the counter until the combo is over.
void ComboDroplet::FlyToTarget(int index, int count) {
    const Engine::Quaternion direction = Engine::FromEuler({0, 0, index * 360.0f / count});
    const auto child = subMovementTrans;
    child->SetLocalPosition({0, 0, 0});
    const auto moveChild = [&](float distance, double duration, CommandLibrary::CommandEase ease) {
        return Commands::MoveTo(child, direction * Vector3(0, distance, 0), duration, std::move(ease), /*isLocalSpace=*/true);
    };
    const auto burst = Commands::Sequence(
        Commands::Parallel(Commands::ScaleTo(child, explosionScale, explosionTime, Ease::OutExpo()),
                           moveChild(explosionDistance, explosionTime, Ease::OutExpo())),
        moveChild(explosionExtensionDistance, explosionExtensionTime, Ease::InOutSin()),
        Commands::Parallel(Commands::ScaleTo(child, 1, explosionTime, Ease::OutExpo()),
                           moveChild(targetDistance, explosionMoveBackTime, Ease::InSin())));
    // The flight to the counter begins later than the burst, and both end together.
    const double burstDuration = explosionTime + explosionExtensionTime + explosionMoveBackTime;
    const double flightDuration = burstDuration - moveToTargetDelay;
    const auto flight = Commands::MoveTo(*this, targetPosition, flightDuration, Ease::InOutSin());
    const auto circle = Commands::RepeatForever(Commands::RotateBy(*this, Engine::FromEuler({0, 0, -15}), 0.1));
    queue = {};
    queue.Enqueue(Commands::Parallel(burst, Commands::Delayed(moveToTargetDelay, flight)), circle);   // one after another
}

void ComboDroplet::OnUpdate() {
    if (gameController && !gameController->IsFrozen()) queue.Update(Engine::Clock::GetDelta());
}

}  // namespace Corvex::Zuzivaz
