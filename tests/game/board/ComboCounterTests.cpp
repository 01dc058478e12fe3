#include <gtest/gtest.h>

#include "engine/core/Clock.h"
#include "game/board/TestHost.h"
#include "game/board/model/ComboCounterModel.h"

using namespace Corvex::Zuzivaz;

static void Pass(double seconds) {
    for (; seconds > 0; seconds -= 0.25) Engine::Clock::BeginFrame(0.25);
}

struct Step {
    double secondsSinceLast;
    int multiplier;
    float duration;
    float meter;
};

static void PlayMatches(ComboCounterModel& counter, const std::vector<Step>& steps) {
    Engine::Clock::Stop();
    for (const Step& step : steps) {
        Pass(step.secondsSinceLast);
        const ComboCounterResult result = counter.AddMatch();
        EXPECT_EQ(result.multiplier, step.multiplier);
        EXPECT_NEAR(result.duration, step.duration, 1e-4);
        EXPECT_NEAR(result.remainingPercentage, step.meter, 1e-4);
    }
}

TEST(ComboCounter, QuickMatchesFillTheMeterAndRaiseTheMultiplier) {
    ComboCounterModel counter(false);
    PlayMatches(counter, {{0, 1, 12, 0.375f}, {1, 1, 23, 0.71875f}, {1, 2, 5, 1}, {1, 3, 4.5f, 1}, {4, 4, 4.05f, 1}});
    PlayMatches(counter, {{5, 1, 12, 0.375f}});   // this match comes too late for the combo
    PlayMatches(counter, {{0, 1, 24, 0.75f},
                          {0, 2, 5, 1},
                          {0, 3, 4.5f, 1},
                          {0, 4, 4.05f, 1},
                          {0, 5, 3.645f, 1},
                          {0, 6, 3.2805f, 1},
                          {0, 7, 2.95245f, 1},
                          {0, 8, 2.6572f, 1},
                          {0, 9, 2.39148f, 1},
                          {0, 10, 2.15234f, 1},
                          {0, 10, 1.9371f, 1},
                          {0, 10, 1.9371f, 1}});
}

TEST(ComboCounter, LuckyStreakComboNeverFallsBelowFour) {
    ComboCounterModel counter(true);
    PlayMatches(counter, {{0, 5, 3.645f, 1}, {9, 5, 3.645f, 1}});
    EXPECT_EQ(counter.ApplyUndoOnCombo().multiplier, 4);
    EXPECT_EQ(counter.ApplyUndoOnCombo().remainingPercentage, 0);
    EXPECT_EQ(counter.GetMultiplier(), 4);
}

TEST(ComboCounter, SpecialModeWithoutADurationEndsAtOnce) {
    const TestHost host;   // the configuration of this host has no duration
    ComboCounterModel counter(false);
    counter.ActivateSpecialMode();
    PlayMatches(counter, {{1, 1, 12, 0.375f}});
}

TEST(ComboCounter, UndoRestoresThePreviousCombo) {
    ComboCounterModel counter(false);
    PlayMatches(counter, {{0, 1, 12, 0.375f}, {0, 1, 24, 0.75f}, {0, 2, 5, 1}});
    EXPECT_EQ(counter.ApplyUndoOnCombo().duration, 32);
    EXPECT_EQ(counter.ApplyUndoOnCombo().duration, 0);
    EXPECT_EQ(counter.GetMultiplier(), 1);
}

TEST(ComboCounter, UndoDoesntRestoreAnExpiredCombo) {
    ComboCounterModel counter(false);
    PlayMatches(counter, {{0, 1, 12, 0.375f}, {0, 1, 24, 0.75f}, {0, 2, 5, 1}, {0, 3, 4.5f, 1}, {0, 4, 4.05f, 1}});
    Pass(3);
    EXPECT_EQ(counter.ApplyUndoOnCombo().multiplier, 3);
    PlayMatches(counter, {{4, 4, 4.05f, 1}});   // in time: after the undo, the player has 4.05 seconds for this match
    Pass(5);
    const ComboCounterResult undone = counter.ApplyUndoOnCombo();
    EXPECT_EQ(undone.multiplier, 1);
    EXPECT_EQ(undone.remainingPercentage, 0);
}

TEST(ComboCounter, SpecialModeLastsForItsDuration) {
    ComboCounterModel counter(false);
    EXPECT_EQ(counter.ActivateSpecialMode().duration, 30);
    PlayMatches(counter, {{10, 10, 20, 20 / 30.0f}, {5, 10, 15, 0.5f}, {15, 1, 12, 0.375f}});
    EXPECT_FALSE(counter.IsInSpecialMode());
}

TEST(ComboCounter, FrozenTimeDoesNotCount) {
    ComboCounterModel counter(false);
    PlayMatches(counter, {{0, 1, 12, 0.375f}});
    Pass(2);
    counter.Freeze();
    Pass(100);
    counter.Freeze();   // for example, the player pauses the level while a dialog has already stopped the time
    Pass(100);
    counter.UnFreeze();
    PlayMatches(counter, {{1, 1, 12 - 3 + 12, 21 / 32.0f}});
}
