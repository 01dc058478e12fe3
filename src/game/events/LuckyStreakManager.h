#pragma once

#include <cstdint>
#include <optional>

#include "engine/scene/Component.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/words/WorldLevelIndex.h"

namespace Corvex {

namespace Zuzivaz {
struct LevelContext;
}

// Begins the lucky streak when the configuration has one, and ends it in time.
class LuckyStreakManager : public Engine::Component {
public:
    // Whether a win there counts. With the check only if the player has won one already.
    bool IsLuckyStreakLevel(const Zuzivaz::LevelContext& context, WorldLevelIndex level, bool checkProgress) const;
    CommandLibrary::CommandEnumerator CheckNewLuckyStreak();
    std::optional<std::int64_t> GetEndTime() const { return endTime; }   // in Unix milliseconds

protected:
    void OnStart() override;
    void OnUpdate() override;

private:
    void OnServerConfigurationsLoaded();
    void UpdateEndTime();

    std::optional<std::int64_t> endTime;
};

}  // namespace Corvex
