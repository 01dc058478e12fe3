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
    LIST_FIELDS(fields, subMovementTrans, trail, explosionScale, explosionDistance, explosionTime, explosionExtensionDistance,
                explosionExtensionTime, explosionMoveBackTime, moveToTargetDelay, targetDistance);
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

// When the player taps a combo tile, `count` droplets fly from it to the combo counter, which shows how the score is multiplied.
// Starts the flight of one of them. `index` is 0 for the first droplet.
void ComboDroplet::FlyUpAndOut(GameController& controller, GameUIManager& ui, int index, int count) {
    gameController = controller;
    cameraUse = ui.UseEffectsCamera();   // a token that keeps the camera on
    // The main camera draws the counter, and the effects camera the droplets. So the same place on the screen has another position.
    const Engine::Vector2 onScreen = ui.GetMainCam()->WorldToScreen(ui.GetComboDropletTarget()->GetPosition());
    targetPosition = ui.GetEffectsCamera()->ScreenToWorld(onScreen);
    FlyToTarget(index, count);
}

// When the player taps a combo tile, `count` droplets burst out of it in all directions, and meet again at the combo counter. They
// circle around it until the combo is over. This function moves the droplet with this index.
//
// The droplet flies straight to the middle of the counter. Meanwhile, its picture, a child object, moves away from it, and comes
// back except for a small distance. So when the droplet turns there, the picture circles.
void ComboDroplet::FlyToTarget(int index, int count) {
    subMovementTrans->SetLocalPosition({0, 0, 0});
    const auto burst = MovePictureOutAndBack(/*degrees=*/index * 360.0f / count);
    const double burstDuration = explosionTime + explosionExtensionTime + explosionMoveBackTime;

    const double flightDuration = burstDuration - moveToTargetDelay;   // begins later than the burst, and ends at the same time
    const auto flight = Commands::MoveTo(*this, targetPosition, flightDuration, Ease::InOutSin());
    const auto circle = Commands::RepeatForever(Commands::RotateBy(*this, Engine::FromEuler({0, 0, -15}), 0.1));
    queue = {};
    queue.Enqueue(Commands::Parallel(burst, Commands::Delayed(moveToTargetDelay, flight)), circle);
}

// Returns an animation of the droplet's picture, a child object. The picture moves away from the droplet, first fast and then
// slowly. Then it comes back, but not completely: it stops at `targetDistance`, so that it circles when the droplet turns.
CommandLibrary::CommandDelegate ComboDroplet::MovePictureOutAndBack(float degrees) const {
    const auto picture = subMovementTrans;
    const auto moveTo = [&](float distance, double duration, CommandLibrary::CommandEase ease) {
        const Vector3 position = Engine::FromEuler({0, 0, degrees}) * Vector3(0, distance, 0);
        return Commands::MoveTo(picture, position, duration, std::move(ease), /*isLocalSpace=*/true);
    };
    return Commands::Sequence(Commands::Parallel(Commands::ScaleTo(picture, explosionScale, explosionTime, Ease::OutExpo()),
                                                 moveTo(explosionDistance, explosionTime, Ease::OutExpo())),
                              moveTo(explosionExtensionDistance, explosionExtensionTime, Ease::InOutSin()),
                              Commands::Parallel(Commands::ScaleTo(picture, 1, explosionTime, Ease::OutExpo()),
                                                 moveTo(targetDistance, explosionMoveBackTime, Ease::InSin())));
}

void ComboDroplet::OnUpdate() {
    if (gameController && !gameController->IsFrozen()) queue.Update(Engine::Clock::GetDelta());
}

}  // namespace Corvex::Zuzivaz
