#include "game/foundation/commands/Commands.h"

#include <gmock/gmock.h>

#include <cfloat>

#include "engine/core/Log.h"
#include "engine/scene/World.h"
#include "game/foundation/commands/CommandScheduler.h"

namespace CommandLibrary {
namespace {

using testing::HasSubstr;
using testing::ThrowsMessage;

class CommandTest : public testing::Test {
protected:
    std::string story;

    CommandDelegate Note(std::string text) {
        return Commands::Do([this, text] { story += text; });
    }
};

// One call of a command: the time that the command gets, whether it finishes, and how much time is left over.
struct Step {
    double given;
    bool isDone;
    double left;
};
struct Case {
    const char* name;
    CommandDelegate (*make)();
    std::vector<Step> steps;
};

const Case cases[] = {
    {"A wait returns unused time, and can start again",
     [] { return Commands::WaitForSeconds(1); },
     {{0.4, false, 0}, {0.4, false, 0}, {0.4, true, 0.2}, {0.5, false, 0}}},
    {"A wait for no time ends at once",
     [] { return Commands::WaitForSecondsIfAny(-1); },
     {{0.4, true, 0.4}}},
    {"Waiting for frames uses up all time",
     [] { return Commands::WaitForFrames(2); },
     {{0.1, false, 0}, {0.1, false, 0}, {0.1, true, 0.1}, {0.1, false, 0}}},
    {"Waiting ends with the condition, or with the frames",
     [] { return Commands::WaitWhile([] { return true; }, 3); },
     {{0.1, false, 0}, {0.1, false, 0}, {0.1, false, 0}, {0.1, true, 0.1}}},
    {"A sequence runs as many commands as the time allows",
     [] { return Commands::Sequence(Commands::WaitForSeconds(1), Commands::None(), Commands::WaitForSeconds(2)); },
     {{1.5, false, 0}, {2, true, 0.5}, {3, true, 0}}},
    {"Parallel commands return the time that the last of them leaves",
     [] { return Commands::Parallel(Commands::WaitForSeconds(1), Commands::WaitForSeconds(2)); },
     {{1.5, false, 0}, {1, true, 0.5}, {2.5, true, 0.5}}},
    {"Repetitions continue within one update",
     [] { return Commands::Repeat(3, Commands::WaitForSeconds(1)); },
     {{2.5, false, 0}, {1, true, 0.5}, {3, true, 0}}},
    {"Repeating forever",
     [] { return Commands::RepeatForever(Commands::WaitForSeconds(1)); },
     {{2.5, false, 0}, {10, false, 0}}},
    {"Twice as fast",
     [] { return Commands::DilateTime(2, Commands::WaitForSeconds(1)); },
     {{0.4, false, 0}, {0.3, true, 0.2}}},
    {"ConsumeTime leaves no time for the next command",
     [] { return Commands::Sequence(Commands::ConsumeTime(), Commands::WaitForSeconds(1e-9)); },
     {{1, false, 0}}},
    {"A coroutine can yield commands, frames and other coroutines",
     [] {
         return Commands::Routine([]() -> CommandEnumerator {
             co_yield Commands::WaitForSeconds(1);
             co_yield nullptr;
             co_yield Commands::EmptyRoutine();
             co_yield Commands::WaitForSeconds(1);
         });
     },
     {{1.5, false, 0}, {1.5, true, 0.5}, {1.5, false, 0}}},
    {"An engine routine continues once a frame",
     [] {
         return Commands::Routine([]() -> Engine::Routine {
             co_await Engine::NextFrame{};
             co_await Engine::EndOfFrame{};
         });
     },
     {{1, false, 0}, {1, false, 0}, {1, true, 1}}},
    {"A queue finishes when it is empty",
     [] { return Commands::Queue(CommandQueue().Enqueue(Commands::WaitForSeconds(1))); },
     {{0.5, false, 0}, {1, true, 0.5}, {1, true, 1}}},
    {"Parallel commands that start one after another",
     [] {
         const auto wait = [](int) { return Commands::WaitForSeconds(1); };
         return Commands::ForEachParallelWithDelay(std::vector{1, 2, 3}, wait, 0.25);
     },
     {{1.25, false, 0}, {0.5, true, 0.25}}},
};

TEST(Commands, CommandsUseTheirTimeAndReturnTheRest) {
    for (const Case& each : cases) {
        SCOPED_TRACE(each.name);
        const CommandDelegate command = each.make();
        for (const Step& step : each.steps) {
            double time = step.given;
            EXPECT_EQ(command(time), step.isDone);
            EXPECT_NEAR(time, step.left, 1e-9);
        }
    }
}

TEST(Commands, CommandsRejectInvalidArgumentsWhenCreated) {
    const auto refuses = [](auto make, const char* text) {
        EXPECT_THAT(make, ThrowsMessage<std::logic_error>(HasSubstr(text)));
    };
    refuses([] { Commands::Do(nullptr); }, "command");
    refuses([] { Commands::Do(std::function<void()>()); }, "command");
    refuses([] { Commands::Sequence(Commands::None(), nullptr); }, "command");
    refuses([] { Commands::WaitForSeconds(0); }, "duration must be > 0");
    refuses([] { Commands::WaitForFrames(0); }, "frameCount must be > 0.");
    refuses([] { Commands::Repeat(0, Commands::None()); }, "repeatCount must be > 0.");
    refuses([] { Commands::DilateTime(0, Commands::None()); }, "dilationAmount");
    refuses([] { Commands::ChooseRandom(); }, "Must have at least one command parameter.");
    refuses([] { Commands::Duration([](double) {}, -1); }, "duration must be >= 0");
    refuses([] { Ref<int>(nullptr, nullptr); }, "getter");
}

TEST_F(CommandTest, SequenceOfOneCommandIsTheCommandItself) {
    const CommandDelegate one = Note("a");
    EXPECT_EQ(Commands::Sequence(one), one);
    EXPECT_EQ(Commands::Parallel(one), one);
    EXPECT_EQ(Commands::Sequence(), Commands::None());
}

TEST_F(CommandTest, ConditionsAreCheckedWhenTheCommandStarts) {
    bool isOpen = false;
    const CommandDelegate choice = Commands::Condition(
        [&] { return isOpen; }, Commands::Sequence(Commands::WaitForFrames(1), Note("a")), Note("b"));
    double time = 0;
    EXPECT_TRUE(choice(time));
    isOpen = true;
    EXPECT_FALSE(choice(time));
    isOpen = false;
    EXPECT_TRUE(choice(time));
    EXPECT_EQ(story, "ba");

    const CommandDelegate required = Commands::Require([&] { return isOpen; }, [&] {
        return Commands::Sequence(Note("c"), Commands::WaitForSeconds(1), Note("d"));
    });
    isOpen = true;
    EXPECT_FALSE(required(time));
    isOpen = false;
    EXPECT_TRUE(required(time));
    isOpen = true;
    EXPECT_FALSE(required(time));   // the factory creates a new command
    time = 1;
    EXPECT_TRUE(required(time));
    EXPECT_EQ(story, "baccd");
}

TEST_F(CommandTest, CapturesOfACoroutineLiveAsLongAsItsCommand) {
    const std::string text(40, 'x');
    CommandQueue queue;
    queue.Enqueue(Commands::Routine([this, text]() -> CommandEnumerator {
        co_yield nullptr;
        story += text;
    }));
    queue.Update(0.1);
    queue.Update(0.1);
    EXPECT_EQ(story, text);
}

class QueueTest : public CommandTest {
protected:
    CommandQueue queue;
};

TEST_F(QueueTest, QueueRunsWhatTheTimeAllowsAndReturnsTheRest) {
    queue.Enqueue(Note("a"), Commands::WaitForSeconds(1), Note("b"));
    EXPECT_FALSE(queue.IsDone());
    EXPECT_FALSE(queue.Process());
    EXPECT_EQ(story, "a");
    double time = 1.5;
    EXPECT_TRUE(queue(time));
    EXPECT_EQ(story, "ab");
    EXPECT_DOUBLE_EQ(time, 0.5);
    EXPECT_TRUE(queue.IsDone());
    EXPECT_DOUBLE_EQ(queue.GetDeltaTimeAccumulation(), 0);
}

TEST_F(QueueTest, CommandsCanExtendPauseAndReplaceTheirQueue) {
    queue.Enqueue(Commands::Do([this] { queue.Enqueue(Note("b")); }), Note("a"));
    EXPECT_TRUE(queue.Process());
    EXPECT_EQ(story, "ab");

    queue.Enqueue(Commands::Do([this] { queue.SetPaused(true); }), Note("c"));
    EXPECT_FALSE(queue.Process());
    EXPECT_FALSE(queue.Update(1));
    EXPECT_EQ(story, "ab");
    queue.SetPaused(false);
    EXPECT_TRUE(queue.Process());
    EXPECT_EQ(story, "abc");

    queue.Enqueue(Commands::Do([this, held = std::string(40, 'd')] {
        queue = CommandQueue();
        story += held.back();
    }));
    queue.Process();
    EXPECT_EQ(story, "abcd");
    EXPECT_FALSE(queue.Any());
}

TEST_F(QueueTest, ErrorStopsTheQueueForGood) {
    queue.Enqueue(Commands::Do([this] { queue.Update(1); }), Note("a"));
    EXPECT_THAT([this] { queue.Update(1); }, ThrowsMessage<std::logic_error>("Update can't be called recursively."));
    EXPECT_FALSE(queue.Update(1));
    EXPECT_TRUE(queue.Any());
    EXPECT_EQ(story, "");
}

TEST_F(QueueTest, QueueIgnoresNegativeTime) {
    Engine::Log::SetPrinting(false);
    queue.Enqueue(Note("a"));
    EXPECT_FALSE(queue.Update(-1));
    EXPECT_EQ(story, "");
    EXPECT_TRUE(queue.Update(0));
}

TEST_F(QueueTest, RunToEndSkipsWaitsForTime) {
    queue.OnRunToEnd().Add([this] { story += "!"; });
    queue.Enqueue(Commands::WaitForSeconds(5), Commands::DilateTime(2, Commands::WaitForSeconds(5)), Note("a"));
    queue.RunToEnd();
    EXPECT_EQ(story, "a!");
    queue.SetPaused(true);
    queue.RunToEnd();
    EXPECT_EQ(story, "a!!");
}

TEST_F(CommandTest, SchedulerRemovesFinishedCommands) {
    CommandScheduler scheduler;
    scheduler.Add(Commands::Sequence(Commands::WaitForSeconds(1), Commands::Do([&] { scheduler.Add(Note("c")); })));
    scheduler.Add(Commands::Sequence(Commands::WaitForSeconds(2), Note("b")));
    scheduler.Update(1.5);
    EXPECT_EQ(story, "c");
    scheduler.Update(1.5);
    EXPECT_EQ(story, "cb");
    EXPECT_THROW(scheduler.Update(-1), std::out_of_range);
}

class Owner : public Engine::Component {
public:
    CommandEnumerator Count(int& count) {
        for (; count < 3; ++count) co_yield nullptr;
    }
};

TEST(CommandRoutines, RoutineEndsWhenItsOwnerIsDestroyed) {
    Owner& owner = Engine::SceneObject::Create("Owner").AddComponent<Owner>();
    int count = 0;
    const Engine::RunningRoutine counting = Commands::RunOn(owner.Count(count), owner);
    Engine::World::Get().Step(0.1);
    EXPECT_EQ(count, 1);
    Engine::World::Get().Step(0.1);
    Engine::World::Get().Step(0.1);
    EXPECT_EQ(count, 3);
    EXPECT_TRUE(counting.IsRunning());   // the routine runs one frame longer than its commands
    Engine::World::Get().Step(0.1);
    EXPECT_FALSE(counting.IsRunning());

    count = 0;
    Commands::RunOn(owner.Count(count), owner);
    owner.GetObject().Destroy();
    Engine::World::Get().Step(0.1);
    Engine::World::Get().Step(0.1);
    EXPECT_EQ(count, 1);
}

}  // namespace
}  // namespace CommandLibrary
