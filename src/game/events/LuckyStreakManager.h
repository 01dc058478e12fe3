#pragma once

#include <cstdint>
#include <optional>

#include "engine/scene/Component.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex {

namespace Zuzivaz {
struct LevelContext;
}

// Starts and ends the lucky streak, an event that gives boosters for levels won in a row.
class LuckyStreakManager : public Engine::Component {
public:
    // Returns true if winning this level counts for the streak. If checkProgress is true, the player must already have a streak.
    bool IsLuckyStreakLevel(const Zuzivaz::LevelContext& context, int worldIndex, bool checkProgress) const;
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
