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
enum class LevelCompletedResultState;
enum class SpecialType : std::int32_t;
struct SeedChoice;
}

namespace AnalyticsDataDispatching {

struct AnalyticsLevelData;

// Tells analytics how a round began and how it ended, and counts what happens between. A round is one attempt at a level;
// going on with a lost one doesn't end it. Nothing that fails in here keeps a level from starting or ending.
class LevelTracking {
public:
    void LevelStarted(const Zuzivaz::GameController& controller, const Zuzivaz::SeedChoice& choice);
    void LevelCompleted(Zuzivaz::LevelCompletedResultState state, const Zuzivaz::GameController& controller,
                        const ProgressStruct* levelProgress);   // which only a win has

    void Update(double deltaTime) { runningTime += deltaTime; }   // while the player can play
    void IncreasePowerUpsUsage(Zuzivaz::SpecialType type) { ++powerUpsUsed[type]; }
    void IncreaseContinueShown(int amount) { continueShown += amount; }
    void IncreaseContinueCount(Zuzivaz::SpecialType type) { ++continuesUsed[type]; }
    void CountUndoUsedInARow();
    void ResetUndoCountInARow() { undoInARow = 0; }

    const vn::analytics::event::UUID& GetCurrentUUID() const { return currentUUID; }   // of the round

private:
    // What start and end tell alike, as it is at that moment.
    AnalyticsLevelData Describe(const Zuzivaz::GameController& controller) const;
    std::string DescribeLuckyStreak(int worldIndex) const;
    void DescribeChoice(AnalyticsLevelData& data, const Zuzivaz::GameController& controller) const;
    void DescribeRound(AnalyticsLevelData& data, const Zuzivaz::GameController& controller) const;

    vn::analytics::event::UUID currentUUID;
    std::shared_ptr<const Zuzivaz::SeedChoice> choice;
    std::string luckyStreakLevel;   // as the round began: "3[Bomb, Bunny]"

    double runningTime = 0;
    std::map<Zuzivaz::SpecialType, int> powerUpsUsed, continuesUsed;
    int continueShown = 0;
    int undoInARow = 0, mostUndoInARow = 0;
};

}  // namespace AnalyticsDataDispatching
}  // namespace Corvex
