#pragma once

#include <optional>

#include "engine/core/Math.h"
#include "engine/scene/Component.h"
#include "game/foundation/commands/Attention.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/state/trees/ProgressStruct.h"

namespace Corvex {

class LevelButton;
class LevelMapBehaviour;

// After a level, moves the player's avatar to the next level, or to the closed gate in front of it. Does nothing
// if the avatar is already standing at that gate.
class AvatarWalk : public Engine::Component {
public:
    void PlaceAtStart(const ProgressStruct& progress);
    CommandLibrary::CommandEnumerator WalkOn(ProgressStruct progress, Attention attention);

private:
    struct Path {
        Engine::Vector3 from, to;
        Engine::Handle<LevelButton> newLevel;   // unlocks after the walk; null if the path ends at a gate
    };
    std::optional<Path> FindPath(const ProgressStruct& progress) const;
    std::optional<Path> FindPathToGate(int levelBeforeGate) const;
    std::optional<Path> FindPathToNewLevel(int newLevel, const ProgressStruct& progress) const;
    LevelMapBehaviour& GetMap() const;
};

}  // namespace Corvex
