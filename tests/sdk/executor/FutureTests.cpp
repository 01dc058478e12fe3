#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <thread>

#include "Named.h"
#include "sdk/common/executor/ExecutorExtensions.h"
#include "sdk/executor/Frames.h"

namespace Vantor::CommonSdk {
namespace {

using testing::ElementsAre;

// The tests run with each kind of future: one that the test sets, one that runs an action in a later frame, and one that
// continues another future.
enum class Source { Settable, Task, Continuation };

class FutureTests : public testing::TestWithParam<Named<Source>>, protected Frames {
protected:
    // Returns a pending future. A call of `end` completes this future with 7 or with `error`.
    IFuture<int> Make(std::exception_ptr error = {}) {
        const auto set = executor->CreateSettableFuture<int>();
        const auto work = [error] {
            if (error) std::rethrow_exception(error);
            return 7;
        };
        switch (GetParam()) {
            case Source::Settable:
                end = [set, error] { error ? set.SetException(error) : set.SetValue(7); };
                return set;
            case Source::Task:
                end = [this] { Step(); };
                return executor->Execute(work);
            default:
                end = [set] { set.SetValue(0); };
                return set.Then(work);
        }
    }
    IFuture<int> MakeEnded(std::exception_ptr error = {}) {
        const auto future = Make(error);
        end();
        return future;
    }

    bool IsSettable() const { return GetParam() == Source::Settable; }

    std::function<void()> Say(std::string word) {
        return [this, word] { said.push_back(word); };
    }

    std::function<void()> end;
    std::vector<std::string> said;
    const std::exception_ptr failure = MakeError("failure"), other = MakeError("other");
};

INSTANTIATE_TEST_SUITE_P(, FutureTests, testing::Values(Source::Settable, Source::Task, Source::Continuation));

TEST_P(FutureTests, SuccessRunsContinuationsDepthFirstAndThenFinalActions) {
    const auto future = Make();
    future.Finally(Say("end"));
    future.Catch([this](auto) { said.push_back("never"); });
    const auto first = future.Then(Say("first"));
    future.Then([&](int value) {
        said.push_back(std::to_string(value));
        EXPECT_TRUE(future.IsDone());
        future.Then(Say("at once"));
    });
    first.Then(Say("after first"));
    EXPECT_THROW(future.Get(0), TimeoutException);
    EXPECT_TRUE(said.empty());

    end();
    EXPECT_THAT(said, ElementsAre("first", "after first", "7", "at once", "end"));
    EXPECT_EQ(future.Get(), 7);
    EXPECT_EQ(future.Then([](int value) { return value * 0.5; }).Get(0), 3.5);
    future.Finally(Say("late"));
    EXPECT_EQ(said.back(), "late");
}

TEST_P(FutureTests, FailureReachesAllHandlersAlongTheChain) {
    const auto future = Make(failure);
    std::vector<std::exception_ptr> caught;
    const auto keep = [&](std::exception_ptr error) { caught.push_back(error); };

    const auto chain = future.Then(Say("never")).Then([] { return 1; }).Then([&](int) { return future; });
    chain.Catch(keep);
    future.Catch(keep);
    future.Catch([&](std::exception_ptr) { std::rethrow_exception(other); });
    future.Catch(keep);
    future.Finally(Say("end"));
    end();

    EXPECT_THAT(caught, ElementsAre(failure, other, other));
    EXPECT_EQ(future.GetException(), other);
    EXPECT_THAT(said, ElementsAre("end"));
    EXPECT_THROW(future.Get(), std::runtime_error);
}

TEST_P(FutureTests, ContinuationOfAFailedFutureFailsAtOnce) {
    const auto future = MakeEnded(failure);
    for (const bool async : {false, true}) {
        const auto next = future.Then(Say("never"), async);
        EXPECT_TRUE(next.IsDone());
        EXPECT_THROW(next.Get(), std::runtime_error);
        EXPECT_EQ(next.Then([&] { return future; }).GetException(), failure);

        std::exception_ptr caught;
        next.Catch([&](std::exception_ptr error) { caught = error; });
        EXPECT_EQ(caught, failure);
    }
    Step();
    EXPECT_TRUE(said.empty());
}

TEST_P(FutureTests, AsynchronousContinuationsWaitForTheExecutor) {
    const auto pending = Make();
    const auto first = pending.Then([](int value) { return value + 1; }, true);
    end();
    const auto second = pending.Then([](int value) { return value + 2; }, true);
    EXPECT_FALSE(first.IsDone() || second.IsDone());
    Step();
    EXPECT_EQ(first.GetValue() + second.GetValue(), 8 + 9);
}

TEST_P(FutureTests, ContinuationAdoptsTheOutcomeOfTheFutureThatItReturns) {
    const auto inner = executor->CreateSettableFuture<std::string>();
    const auto wait = [&](int) { return inner; };
    const auto future = Make();
    const auto early = future.Then(wait);
    end();
    const auto late = future.Then(wait);
    const auto untyped = future.Then([&]() -> IFuture<> { return inner; });
    const auto cancelled = future.Then(wait);
    cancelled.Cancel();
    EXPECT_FALSE(early.IsDone() || late.IsDone() || untyped.IsDone());
    inner.SetValue("inner");
    EXPECT_EQ(early.GetValue() + late.GetValue(), "innerinner");
    EXPECT_TRUE(untyped.IsDone());
    EXPECT_TRUE(IsError<FutureCancelledException>(cancelled.GetException()));

    const auto getError = [&](auto action) { return future.Then(action).GetException(); };
    EXPECT_EQ(getError([&]() -> IFuture<> { std::rethrow_exception(failure); }), failure);
    EXPECT_EQ(getError([&] { return ExecutorExtensions::FailedFuture<int>(*executor, failure); }), failure);
    EXPECT_TRUE(IsError<NullReferenceException>(getError([] { return IFuture<int>(); })));
}

TEST_P(FutureTests, CancelOnlyAffectsPendingFutures) {
    const auto future = Make();
    std::exception_ptr caught;
    future.Catch([&](std::exception_ptr error) { caught = error; });
    const auto next = future.Then(Say("never"));
    future.Cancel();
    EXPECT_TRUE(IsError<FutureCancelledException>(caught));
    EXPECT_EQ(next.GetException(), caught);

    future.Cancel();
    end();
    EXPECT_EQ(future.GetException(), caught);
    EXPECT_TRUE(said.empty());

    const auto succeeded = MakeEnded();
    succeeded.Cancel();
    EXPECT_EQ(succeeded.Get(), 7);
}

TEST_P(FutureTests, CatchWithoutAReplacementValueKeepsTheFailure) {
    const auto fail = [&](std::exception_ptr) { std::rethrow_exception(other); };

    const auto succeeded = MakeEnded();
    EXPECT_EQ(succeeded.Catch<int>(fail).Get(0), 7);
    succeeded.Catch(fail).Get(0);

    const auto failed = MakeEnded(failure);
    EXPECT_EQ(failed.Catch([](std::exception_ptr) {}).GetException(), failure);
    EXPECT_EQ(failed.Catch(fail).GetException(), other);
    EXPECT_EQ(failed.GetException(), IsSettable() ? other : failure);
    EXPECT_EQ(failed.Catch<int>(fail).GetException(), other);
    EXPECT_EQ(failed.GetException(), other);
}

TEST_P(FutureTests, ReplacementValueClearsTheFailureForLaterContinuations) {
    const auto future = Make(failure);
    std::vector<std::exception_ptr> caught;
    const auto replace = [&](int value) {
        return [&, value](std::exception_ptr error) {
            caught.push_back(error);
            return value;
        };
    };
    const auto before = future.Then([](int) {});
    const auto first = future.Catch(replace(1));
    const auto after = future.Then([](int) {});
    future.Then(Say("after"));
    const auto second = future.Catch(replace(2));
    end();

    EXPECT_EQ(first.Get() * 10 + second.Get(), 12);
    EXPECT_EQ(caught[0], failure);
    EXPECT_TRUE(IsError<NullReferenceException>(caught[1]));   // the error was cleared, but there is no value either
    EXPECT_EQ(before.GetException(), failure);
    EXPECT_TRUE(IsError<NullReferenceException>(after.GetException()));
    EXPECT_THAT(said, ElementsAre("after"));
    EXPECT_TRUE(future.IsDone());
    EXPECT_FALSE(future.GetException());
}

TEST_P(FutureTests, CatchReturnsTheValueTheReplacementOrTheNewError) {
    const auto useOther = [&](std::exception_ptr) -> int { std::rethrow_exception(other); };
    const auto inner = executor->CreateSettableFuture<int>();
    const auto wait = [&](std::exception_ptr) { return inner; };

    EXPECT_EQ(MakeEnded().Catch(useOther).Get(0), 7);
    EXPECT_EQ(MakeEnded().Catch(wait).Get(0), 7);

    const auto failed = MakeEnded(failure);
    const auto waiting = failed.Catch(wait);
    inner.SetValue(3);
    EXPECT_EQ(waiting.Get(0), 3);
    EXPECT_TRUE(IsError<NullReferenceException>(failed.Catch([](auto) { return IFuture<int>(); }).GetException()));
    EXPECT_EQ(failed.GetException(), failure);

    EXPECT_EQ(failed.Catch(useOther).GetException(), other);
    EXPECT_EQ(failed.GetException(), IsSettable() ? nullptr : other);
}

TEST_P(FutureTests, GetValueOfAPendingFutureThrowsOrReturnsTheDefault) {
    const auto future = Make();
    if (IsSettable()) {
        EXPECT_THROW(future.GetValue(), NullReferenceException);
    } else {
        EXPECT_EQ(future.GetValue(), 0);
    }
    end();
    EXPECT_EQ(future.GetValue(), 7);
}

TEST_P(FutureTests, HandlersAreReleasedOnceTheyHaveRunOrCanNoLongerRun) {
    const auto held = std::make_shared<int>();
    for (const bool ends : {true, false}) {
        for (const auto& error : {std::exception_ptr(), failure}) {
            const auto future = Make(error);
            future.Then([held](int) {}).Then([held, future = executor->CreateSettableFuture()] { return future; });
            future.Catch([held](std::exception_ptr) {});
            future.Catch([held](std::exception_ptr) { return 1; });
            future.Finally([held] {});
            if (ends) {
                end();
                EXPECT_EQ(held.use_count(), 1);
            }
            end = {};
        }
    }
    executor = nullptr;
    thread = nullptr;
    EXPECT_EQ(held.use_count(), 1);
}

class SettableFutureTests : public testing::Test, protected Frames {};

TEST_F(SettableFutureTests, OnlyTheFirstOutcomeCounts) {
    const auto future = executor->CreateSettableFuture<int>();
    future.SetException(nullptr);
    EXPECT_FALSE(future.IsDone());
    future.SetValue(1);
    future.SetValue(2);
    future.SetException(MakeError("late"));
    EXPECT_EQ(future.Get(), 1);

    const auto untyped = executor->CreateSettableFuture();
    untyped.SetValue(false);
    EXPECT_TRUE(untyped.IsDone());
    EXPECT_FALSE(untyped.GetValue());
}

struct Animal {
    virtual ~Animal() = default;
};
struct Dog : Animal {};
struct Cat : Animal {};

TEST_F(SettableFutureTests, FuturesMayHoldNullPointersAndEmptyOptionals) {
    const auto text = executor->CreateSettableFuture<std::optional<std::string>>();
    EXPECT_EQ(text.GetValue(), std::nullopt);
    const auto isNothing = text.Then([](const std::optional<std::string>& value) { return !value; });
    text.SetValue(std::nullopt);
    EXPECT_TRUE(isNothing.Get(0));

    const auto animal = executor->CreateSettableFuture<std::shared_ptr<Animal>>();
    animal.SetValue(std::make_shared<Dog>());
    const auto ignore = [](std::exception_ptr) {};
    EXPECT_EQ(animal.Catch<std::shared_ptr<Dog>>(ignore).Get(0), animal.GetValue());
    EXPECT_THROW(animal.Catch<std::shared_ptr<Cat>>(ignore).Get(0), InvalidCastException);
}

TEST_F(SettableFutureTests, UntypedViewTellsWhetherTheFutureHasAValue) {
    const auto text = executor->CreateSettableFuture<std::string>();
    const auto animal = executor->CreateSettableFuture<std::shared_ptr<Animal>>();
    const auto number = executor->CreateSettableFuture<int>();
    const SettableView views[] = {text, animal, number};
    EXPECT_FALSE(views[0].HasValue());
    EXPECT_FALSE(views[1].HasValue());
    EXPECT_THROW(views[2].HasValue(), NullReferenceException);
    text.SetValue("");
    animal.SetValue(nullptr);
    number.SetValue(0);
    EXPECT_TRUE(views[0].HasValue());
    EXPECT_FALSE(views[1].HasValue());
    EXPECT_TRUE(views[2].HasValue());

    const auto failed = executor->CreateSettableFuture<int>();
    SettableView(failed).SetException(MakeError("on purpose"));
    EXPECT_THROW(failed.Get(0), std::runtime_error);
}

TEST_F(SettableFutureTests, FutureThatIsCancelledDuringItsActionFails) {
    IFuture<int> future;
    future = executor->Execute([&] {
        future.Cancel();
        return 1;
    });
    Step();
    EXPECT_THROW(future.Get(0), FutureCancelledException);
}

TEST_F(SettableFutureTests, FailingFinallyActionIsLoggedAndOthersStillRun) {
    LogLines logged;
    bool hasRun = false;
    const auto future = executor->CreateSettableFuture();
    future.Finally([] { throw std::runtime_error("on purpose"); });
    future.Finally([&] { hasRun = true; });
    future.SetValue();
    EXPECT_TRUE(hasRun);
    EXPECT_THAT(logged, ElementsAre(testing::HasSubstr(" Failed executing Finally action for a future: on purpose\n")));
}

// Two threads race to complete the future, and a third one waits for it. Meanwhile, this thread adds continuations and
// handlers.
TEST_F(SettableFutureTests, FuturesAreThreadSafe) {
    for (int round = 0; round < 300; ++round) {
        const auto future = executor->CreateSettableFuture<int>();
        const auto error = MakeError("failure");
        std::atomic<int> continued = 0, caught = 0, ended = 0;
        {
            std::jthread setter([&] { future.SetValue(1); });
            std::jthread failer([&] { future.SetException(error); });
            std::jthread waiter([&] {
                const auto after = future.Then([] { return 2; }).Catch([](std::exception_ptr) { return 2; });
                EXPECT_EQ(after.Get(), 2);
            });
            for (int i = 0; i < 20; ++i) {
                future.Then([&] { ++continued; });
                future.Catch([&](std::exception_ptr) { ++caught; });
                future.Finally([&] { ++ended; });
            }
        }
        EXPECT_EQ(continued, future.GetException() ? 0 : 20);
        EXPECT_EQ(caught, future.GetException() ? 20 : 0);
        EXPECT_EQ(ended, 20);
    }
}

}  // namespace
}  // namespace Vantor::CommonSdk
