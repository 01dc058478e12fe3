#pragma once

#include <map>
#include <memory>
#include <string>

#include "game/words/TournamentTypes.h"
#include "sdk/analytics/EventTypes.h"

namespace Corvex {

struct ProgressStruct;

namespace Zuzivaz {
class GameController;
class GameModel;
enum class LevelCompletedResultState;
enum class SpecialType : std::int32_t;
struct SeedChoice;
}

namespace AnalyticsDataDispatching {

struct AnalyticsLevelData;

// Reports the start and the end of each round to analytics, and counts what happens in between. A round is one attempt
// at a level. It continues if the player loses and pays to go on. If reporting fails, the error is logged, and the
// level isn't affected.
class LevelTracking {
public:
    void LevelStarted(const Zuzivaz::GameController& controller, const Zuzivaz::SeedChoice& choice);
    void LevelCompleted(Zuzivaz::LevelCompletedResultState state, const Zuzivaz::GameController& controller,
                        const ProgressStruct* levelProgress);   // levelProgress is null unless the level was won

    void Update(double deltaTime) { playingTime += deltaTime; }   // not called during pauses
    void IncreasePowerUpsUsage(Zuzivaz::SpecialType type) { ++powerUpsUsed[type]; }
    void IncreaseContinueShown(int amount) { continueShown += amount; }
    void IncreaseContinueCount(Zuzivaz::SpecialType type) { ++continuesUsed[type]; }
    void CountUndoUsedInARow();
    void ResetUndoCountInARow() { undoInARow = 0; }

    const vn::analytics::event::UUID& GetCurrentUUID() const { return currentUUID; }   // identifies the current round

private:
    // Collects the data that are reported both at the start and at the end of a round.
    AnalyticsLevelData Describe(const Zuzivaz::GameController& controller) const;
    void DescribeDifficulty(AnalyticsLevelData& data, const Zuzivaz::GameModel& model) const;
    std::string DescribeLuckyStreak(int worldIndex) const;
    void DescribeChoice(AnalyticsLevelData& data, const Zuzivaz::GameController& controller) const;
    void DescribeRound(AnalyticsLevelData& data, const Zuzivaz::GameController& controller) const;

    vn::analytics::event::UUID currentUUID;
    std::shared_ptr<const Zuzivaz::SeedChoice> choice;
    std::string luckyStreakLevel;   // at the start of the round, for example "3[Bomb, Bunny]"

    double playingTime = 0;   // in seconds
    std::map<Zuzivaz::SpecialType, int> powerUpsUsed, continuesUsed;
    int continueShown = 0;
    int undoInARow = 0, maxUndoInARow = 0;
};

}  // namespace AnalyticsDataDispatching
}  // namespace Corvex
