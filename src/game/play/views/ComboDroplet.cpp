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
    SpecialTileView::newComboEffectTriggered.Add(this, &ComboDroplet::DestroyHelper);
    ComboCounterView::comboAnimationEnded.Add(this, &ComboDroplet::DestroyHelper);
}

void ComboDroplet::OnDestroy() {
    queue = {};
    specialCam = nullptr;
    SpecialTileView::newComboEffectTriggered.Remove(this, &ComboDroplet::DestroyHelper);
    ComboCounterView::comboAnimationEnded.Remove(this, &ComboDroplet::DestroyHelper);
}

void ComboDroplet::DestroyHelper() { GetObject().Destroy(); }

void ComboDroplet::FlyUpAndOut(GameController& controller, GameUIManager& ui, int index, int count) {
    gameController = controller;
    specialCam = ui.UseSpecialCam();
    const Engine::Vector2 onScreen = ui.GetMainCam()->WorldToScreen(ui.GetComboDropletTarget()->GetPosition());
    targetTransform = ui.GetSpecialCam()->ScreenToWorld(onScreen);
    FlytoTarget(index, count);
}

void ComboDroplet::FlytoTarget(int index, int count) {
    const Engine::Quaternion turn = Engine::FromEuler({0, 0, index * 360.0f / count});
    const auto outwards = [&](float distance) { return turn * Vector3(0, distance, 0); };
    const auto child = subMovementTrans;
    child->SetLocalPosition({0, 0, 0});
    const auto moveChild = [&](float distance, double duration, CommandLibrary::CommandEase ease) {
        return Commands::MoveTo(child, outwards(distance), duration, std::move(ease), true);
    };
    const auto burst = Commands::Sequence(
        Commands::Parallel(Commands::ScaleTo(child, explosionScale, explosionTime, Ease::OutExpo()),
                           moveChild(explosionDistance, explosionTime, Ease::OutExpo())),
        moveChild(explosionExtensionDistance, explosionExtensionTime, Ease::InOutSin()),
        Commands::Parallel(Commands::ScaleTo(child, 1, explosionTime, Ease::OutExpo()),
                           moveChild(targetDistance, explosionMoveBackTime, Ease::InSin())));
    const double duration = explosionTime + explosionExtensionTime + explosionMoveBackTime - moveToTargetDelay;
    const auto flight = Commands::MoveTo(*this, targetTransform, duration, Ease::InOutSin());
    queue = {};
    queue.Enqueue(Commands::Parallel(burst, Commands::Delayed(moveToTargetDelay, flight)),
                  Commands::RepeatForever(Commands::RotateBy(*this, Engine::FromEuler({0, 0, -15}), 0.1)));
}

void ComboDroplet::OnUpdate() {
    if (gameController && !gameController->IsFrozen()) queue.Update(Engine::Clock::GetDelta());
}

}  // namespace Corvex::Zuzivaz
