#include "sdk/common/executor/SystemTimerTask.h"

#include <gtest/gtest.h>

#include "sdk/executor/Frames.h"

namespace Vantor::CommonSdk {
namespace {

using namespace std::chrono_literals;

TEST(SystemTimerTask, TimerRunsItsActionOnTheExecutorUnlessStopped) {
    Frames frames;
    int runs = 0;
    SystemTimerTask stopped([&] { runs += 10; }, 1h, frames.executor), timer([&] { ++runs; }, 1ms, frames.executor);
    EXPECT_FALSE(timer.IsEnabled());
    for (const auto stop : {+[](SystemTimerTask& task) { task.Stop(); }, +[](SystemTimerTask& task) { task.Close(); },
                            +[](SystemTimerTask& task) { task.SetEnabled(false); }}) {
        stopped.SetEnabled(true);
        EXPECT_TRUE(stopped.IsEnabled());
        stop(stopped);
        EXPECT_FALSE(stopped.IsEnabled());
    }

    timer.Start();
    for (int i = 0; i < 1000 && runs == 0; ++i) {
        std::this_thread::sleep_for(1ms);
        frames.Step();
    }
    EXPECT_EQ(runs, 1);
    EXPECT_FALSE(timer.IsEnabled());
}

}  // namespace
}  // namespace Vantor::CommonSdk
