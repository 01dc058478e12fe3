#pragma once

#include <vector>

#include "engine/scene/Component.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex::Zuzivaz {

class GameController;
class TileView;

struct ShuffleEffectData {
    Engine::Handle<GameController> gameController;
    std::vector<Engine::Handle<TileView>> tilesToShuffle;
    Engine::Handle<Engine::Transform> meetingPoint;
};

// Moves tiles to a common position, and then back to their places.
class ShuffleEffect : public Engine::Component {
public:
    void ShowShuffleEffectSelf(const ShuffleEffectData& data);
    CommandLibrary::CommandEnumerator ShowShuffleEffect(ShuffleEffectData data);
    CommandLibrary::CommandEnumerator MoveToMeetingPointAndBack(Engine::Handle<TileView> tileToShuffle);   // for a single tile

private:
    ShuffleEffectData shuffleEffectData;
};

}  // namespace Corvex::Zuzivaz
