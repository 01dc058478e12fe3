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

// The player's figure walks on: to a closed gate, or to the next level from the one before or from the gate behind it. It stays
// if it stood at that gate already.
class AvatarWalk : public Engine::Component {
public:
    void StandWhereItBegins(const ProgressStruct& progress);
    CommandLibrary::CommandEnumerator WalkOn(ProgressStruct progress, Attention attention);

private:
    struct Way {
        Engine::Vector3 from, to;
        Engine::Handle<LevelButton> opening;   // the level that unlocks at its end, if one does
    };
    std::optional<Way> FindWay(const ProgressStruct& progress) const;
    LevelMapBehaviour& GetMap() const;
};

}  // namespace Corvex
