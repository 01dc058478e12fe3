#pragma once

#include "engine/scene/Component.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/words/WorldLevelIndex.h"

namespace Corvex {

namespace Zuzivaz {
struct LevelContext;
}

// The lucky streak is still to come.
class LuckyStreakManager : public Engine::Component {
public:
    bool IsLuckyStreakLevel(const Zuzivaz::LevelContext& context, WorldLevelIndex level, bool checkProgress) const {
        return false;
    }
    CommandLibrary::CommandEnumerator CheckNewLuckyStreak() { co_return; }
};

}  // namespace Corvex
