#pragma once

#include <cstdint>
#include <optional>

#include "engine/scene/Component.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex {

// Starts and ends the lucky streak, an event that gives boosters for levels won in a row.
class LuckyStreakManager : public Engine::Component {
public:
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
