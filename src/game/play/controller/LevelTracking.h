#pragma once

#include <cstdint>
#include <string>

namespace Corvex {

namespace Zuzivaz {
enum class SpecialType : std::int32_t;
}

namespace AnalyticsDataDispatching {

// What happens in one attempt at a level. Telling it is still to come.
class LevelTracking {
public:
    std::string GetCurrentUUID() const { return {}; }
    void LevelStarted(auto&&...) {}
    void LevelCompleted(auto&&...) {}
    void Update(double deltaTime) {}
    void IncreaseContinueShown(int amount) {}
    void IncreaseContinueCount(int amount) {}
    void IncreasePowerUpsUsage(Zuzivaz::SpecialType type) {}
    void CountUndoUsedInARow() {}
    void ResetUndoCountInARow() {}
};

}  // namespace AnalyticsDataDispatching
}  // namespace Corvex
