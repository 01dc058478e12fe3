#include "game/spare/ShuffleEffect.h"

#include "engine/scene/ComponentTypes.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/logging/Assert.h"
#include "game/play/GameController.h"
#include "game/play/views/TileView.h"

namespace Corvex::Zuzivaz {

using Assertions::Assert;
using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;

REGISTER_COMPONENT(ShuffleEffect)

void ShuffleEffect::ShowShuffleEffectSelf(const ShuffleEffectData& data) {
    Commands::RunOn(ShowShuffleEffect(data), *this);
}

// Shows that the tiles are shuffled: all of them fly to a common point, and then back to their places. Logs a warning if `data` is
// incomplete. The texts of these warnings are fixed, even if they don't match the names in the code.
CommandEnumerator ShuffleEffect::ShowShuffleEffect(ShuffleEffectData data) {
    const auto& [gameController, tilesToShuffle, meetingPoint] = data;
    Assert::IsNotNull(gameController, "gameController != null");
    Assert::IsFalse(tilesToShuffle.empty(), "tilesToShuffle.IsNullOrEmpty_NewImplementation()");
    Assert::IsNotNull(meetingPoint, "meetingPoint != null");
    shuffleEffectData = data;
    co_yield Commands::ForEachParallel(tilesToShuffle, [this](const auto& tile) { return MoveToMeetingPointAndBack(tile); });
}

CommandEnumerator ShuffleEffect::MoveToMeetingPointAndBack(Engine::Handle<TileView> tileToShuffle) {
    ASSERT_PRESENT(tileToShuffle);
    const Engine::Vector3 ownPlace = tileToShuffle->GetTransform().GetLocalPosition();
    const Engine::Vector3 meetingPoint = shuffleEffectData.meetingPoint->GetPosition();
    co_yield tileToShuffle->GetMoveToPositionCommand(meetingPoint, 0.75f, /*isLocalSpace=*/false);
    co_yield Commands::WaitForSeconds(0.25);
    co_yield tileToShuffle->GetMoveToPositionCommand(ownPlace, 0.5f, /*isLocalSpace=*/true);
}

}  // namespace Corvex::Zuzivaz
