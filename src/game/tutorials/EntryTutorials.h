#pragma once

#include <string>

#include "engine/scene/Component.h"

namespace Engine {
class Button;
class LayoutGroup;
}

namespace Corvex {

// Parameters of the tutorials that begin in the popup before a level.
struct PlayPopupFTUE {
    const auto& GetFirst() const { return playButton; }

    Engine::Handle<Engine::Button> playButton;
    Engine::Handle<Engine::SceneObject> goalIndicators;
};
struct FirstLvlFTUE : PlayPopupFTUE {};
struct TeddyFTUE : PlayPopupFTUE {};
struct GoldFTUE : PlayPopupFTUE {};
struct TrunkFTUE : PlayPopupFTUE {};

// Tutorials without parameters. They look for their tiles when the level has started.
struct IntermatchablesFTUE {};
struct SpecialTilesFTUE {};
struct BlockFTUE {};
struct StoneFTUE {};
struct SuperStoneFTUE {};
struct OpaqueNormalEnvelopeFTUE {};
struct OpaqueSuperEnvelopeFTUE {};
struct DogTileFTUE {};
struct ComboSpecialFTUE {};

struct PrelevelBoostFTUE {
    const auto& GetFirst() const { return boost; }

    Engine::Handle<Engine::Button> boost;
};
struct BombBoostFTUE : PrelevelBoostFTUE {};
struct ScoreBoostFTUE : PrelevelBoostFTUE {};
struct DogBoostFTUE : PrelevelBoostFTUE {};
struct UnlimitedTimeBoostFTUE : PrelevelBoostFTUE {};
struct HighlightPrelevelBoostFTUE : PrelevelBoostFTUE {
    std::string descriptionLoc;
};

}  // namespace Corvex
