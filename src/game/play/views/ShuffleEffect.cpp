#include "game/play/views/ShuffleEffect.h"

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

CommandEnumerator ShuffleEffect::ShowShuffleEffect(ShuffleEffectData data) {
    Assert::IsNotNull(data.gameController, "gameController != null");
    Assert::IsFalse(data.tilesToShuffle.empty(), "tilesToShuffle.IsNullOrEmpty_NewImplementation()");
    Assert::IsNotNull(data.shuffleTransform, "shuffleTransform != null");
    shuffleEffectData = data;
    co_yield Commands::ForEachParallel(data.tilesToShuffle,
                                       [this](const auto& tile) { return ShowShuffleEffect(tile); });
}

CommandEnumerator ShuffleEffect::ShowShuffleEffect(Engine::Handle<TileView> tileToShuffle) {
    ASSERT_PRESENT(tileToShuffle);
    const Engine::Vector3 place = tileToShuffle->GetTransform().GetLocalPosition();
    co_yield tileToShuffle->GetMoveToPositionCommand(shuffleEffectData.shuffleTransform->GetPosition(), 0.75f, false);
    co_yield Commands::WaitForSeconds(0.25);
    co_yield tileToShuffle->GetMoveToPositionCommand(place, 0.5f, true);
}

}  // namespace Corvex::Zuzivaz
