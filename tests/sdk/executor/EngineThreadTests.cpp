#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/core/Clock.h"
#include "sdk/common/executor/EngineTimerTask.h"
#include "sdk/executor/Frames.h"

namespace Vantor::CommonSdk {
namespace {

using testing::ElementsAre;

class EngineThreadTests : public testing::Test, protected Frames {
protected:
    EngineThreadTests() { Engine::Clock::Stop(); }

    void StepAfter(int milliseconds) {
        Engine::Clock::Advance(milliseconds * 0.001);
        Step();
    }
    std::function<void()> Say(std::string word) {
        return [this, word] { said.push_back(word); };
    }
    std::shared_ptr<EngineTimerTask> MakeTimer(std::function<void()> action, std::int64_t delayMs) {
        return std::make_shared<EngineTimerTask>(std::move(action), delayMs, thread);
    }

    std::vector<std::string> said;
};

TEST_F(EngineThreadTests, ActionsRunInOrderAndNewOnesWaitForTheNextStep) {
    LogLines logged;
    thread->ExecuteInUpdate(nullptr);
    thread->ExecuteInUpdate([this] { thread->ExecuteInUpdate(Say("next time")); });
    thread->ExecuteInUpdate([] { throw std::runtime_error("on purpose"); });
    thread->ExecuteInUpdate(Say("after an error"));
    Step();
    EXPECT_THAT(said, ElementsAre("after an error"));
    EXPECT_THAT(logged, ElementsAre(testing::HasSubstr(" Error executing an asynchronous action: on purpose\n")));
    Step();
    EXPECT_THAT(said, ElementsAre("after an error", "next time"));
}

TEST_F(EngineThreadTests, ActionsRunOnlyInEveryNthFrame) {
    const auto third = EngineThread::Create(app, 3);
    third->ExecuteInUpdate(Say("third"));
    Step();
    Step();
    EXPECT_TRUE(said.empty());
    Step();
    EXPECT_THAT(said, ElementsAre("third"));
}

TEST_F(EngineThreadTests, TimersRunInTheOrderOfTheirDueTimes) {
    LogLines logged;
    executor->Execute(300, Say("300"));
    executor->Execute(200, Say("200"));
    executor->Execute(100, Say("100"));
    executor->Execute(100, Say("also 100"));
    const auto failing = MakeTimer([] { throw std::runtime_error("on purpose"); }, 50);
    failing->Start();
    executor->Execute(std::numeric_limits<std::int64_t>::max(), Say("never"));

    StepAfter(50);
    EXPECT_TRUE(logged.empty());   // timers only run after their due time has passed
    StepAfter(200);
    EXPECT_THAT(said, ElementsAre("100", "also 100", "200"));
    EXPECT_THAT(logged, ElementsAre(testing::HasSubstr(" Error executing a EngineTimerTask: on purpose\n")));
    StepAfter(1000);
    EXPECT_EQ(said.back(), "300");
    EXPECT_EQ(logged.size(), 1);
}

TEST_F(EngineThreadTests, RestartedTimerWaitsForItsFullDelayAgain) {
    const auto timer = MakeTimer(Say("timer"), 100);
    executor->Execute(80, [&] { timer->Start(); });
    timer->Start();
    EXPECT_TRUE(timer->IsEnabled());
    StepAfter(90);
    StepAfter(90);
    EXPECT_TRUE(said.empty());
    StepAfter(11);
    EXPECT_THAT(said, ElementsAre("timer"));
    EXPECT_FALSE(timer->IsEnabled());

    // If a timer is restarted in the same step in which it is due, it must wait again.
    timer->Start();
    executor->Execute(50, [&] { timer->Start(); });
    StepAfter(101);
    EXPECT_EQ(said.size(), 1);
    StepAfter(101);
    StepAfter(101);
    EXPECT_EQ(said.size(), 2);
}

TEST_F(EngineThreadTests, TimerActionMayStopOtherTimersAndRestartItsOwn) {
    const auto stopped = MakeTimer(Say("stopped"), 20);
    std::shared_ptr<EngineTimerTask> repeating;
    repeating = MakeTimer([&] {
        said.push_back("repeating");
        stopped->Stop();
        repeating->Start();
    }, -10);
    repeating->Start();
    stopped->Start();
    StepAfter(50);
    StepAfter(1);
    EXPECT_THAT(said, ElementsAre("repeating", "repeating"));
}

TEST_F(EngineThreadTests, DelayedWorkCompletesItsFuture) {
    const auto value = executor->Execute(10, [] { return 5; });
    const auto failed = executor->Execute(10, []() -> int { throw std::runtime_error("on purpose"); });
    const auto inner = executor->Execute(10, [this] { return executor->Execute([] { return 6; }); });
    StepAfter(11);
    EXPECT_EQ(value.Get(0), 5);
    EXPECT_THROW(failed.Get(0), std::runtime_error);
    EXPECT_FALSE(inner.IsDone());
    Step();
    EXPECT_EQ(inner.Get(0), 6);
}

TEST_F(EngineThreadTests, CancelStopsDelayedWorkUnlessItReturnsAFuture) {
    const auto held = std::make_shared<int>();
    const auto plain = executor->Execute(10, [this, held] { said.push_back("plain"); });
    const auto flattened = executor->Execute(10, [this] {
        said.push_back("flattened");
        return executor->CreateSettableFuture();
    });
    plain.Cancel();
    flattened.Cancel();
    EXPECT_EQ(held.use_count(), 1);
    StepAfter(11);
    EXPECT_THAT(said, ElementsAre("flattened"));
    EXPECT_THROW(plain.Get(0), FutureCancelledException);
    EXPECT_THROW(flattened.Get(0), FutureCancelledException);
}

TEST_F(EngineThreadTests, ActionMayDestroyItsExecutor) {
    executor->Execute([this] {
        thread = nullptr;
        executor = nullptr;
    });
    const auto orphan = executor->CreateSettableFuture();
    const auto continuation = orphan.Then(Say("never"), true);
    Step();
    orphan.SetValue();
    Step();
    EXPECT_THROW(continuation.Get(0), FutureCancelledException);
    EXPECT_TRUE(said.empty());
}

TEST_F(EngineThreadTests, WaitingWorkGoesWithItsThread) {
    const std::weak_ptr kept = executor;
    executor->Execute([executor = executor] {});
    executor->Execute(1000, [executor = executor] {});
    thread = nullptr;
    executor = nullptr;
    EXPECT_TRUE(kept.expired());
}

}  // namespace
}  // namespace Vantor::CommonSdk
