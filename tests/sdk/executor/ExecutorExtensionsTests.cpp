#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "sdk/common/executor/ExecutorExtensions.h"
#include "sdk/executor/Frames.h"

namespace Vantor::CommonSdk {
namespace {

using testing::ElementsAre;

class ExecutorExtensionsTests : public testing::Test, protected Frames {
protected:
    IFuture<int> Completed(int value) { return ExecutorExtensions::CompletedFuture(*executor, value); }
    IFuture<int> Failed() { return ExecutorExtensions::FailedFuture<int>(*executor, failure); }

    const std::exception_ptr failure = MakeError("failure");
};

TEST_F(ExecutorExtensionsTests, FallbackReplacesFailedAndNullFutures) {
    int made = 0;
    const auto make = [&] { return ++made; };
    const auto makeFuture = [&] { return Completed(++made); };
    const auto chain = [&](const IFuture<int>& future, auto fallback) {
        return ExecutorExtensions::ChainCatch(*executor, future, fallback).Get(0);
    };

    EXPECT_EQ(chain(Completed(9), 5) + chain(Completed(9), make) + chain(Completed(9), makeFuture), 27);
    EXPECT_EQ(made, 0);
    for (const auto& future : {Failed(), IFuture<int>()}) {
        made = 0;
        EXPECT_EQ(chain(future, 5), 5);
        EXPECT_EQ(chain(future, Completed(6)), 6);
        EXPECT_EQ(chain(future, make), 1);
        EXPECT_EQ(chain(future, makeFuture), 2);
    }
}

TEST_F(ExecutorExtensionsTests, FoldNeedsBothValues) {
    const auto later = executor->CreateSettableFuture<int>();
    const auto difference = ExecutorExtensions::Fold(Completed(2), later, std::minus());
    later.SetValue(3);
    EXPECT_EQ(difference.Get(0), -1);
    EXPECT_EQ(ExecutorExtensions::Fold(later, Failed(), std::minus()).GetException(), failure);
}

TEST_F(ExecutorExtensionsTests, OnCompleteRunsAfterSuccessAndFailure) {
    int runs = 0;
    const auto count = [&] { ++runs; };
    EXPECT_EQ(ExecutorExtensions::OnComplete(Completed(4), count).Get(0), 4);
    EXPECT_EQ(ExecutorExtensions::OnComplete(IFuture<>(Failed()), count).GetException(), failure);
    EXPECT_EQ(runs, 2);

    const auto fail = [&] { throw std::runtime_error(std::to_string(++runs)); };
    EXPECT_EQ(GetMessage(ExecutorExtensions::OnComplete(Completed(4), fail).GetException()), "4");
}

// Return type of coroutines that nobody waits for.
struct Detached {
    struct promise_type {
        Detached get_return_object() { return {}; }
        std::suspend_never initial_suspend() noexcept { return {}; }
        std::suspend_never final_suspend() noexcept { return {}; }
        void return_void() {}
        void unhandled_exception() { std::terminate(); }
    };
};

Detached Collect(IFuture<int> future, std::vector<int>& values) {
    try {
        values.push_back(co_await ExecutorExtensions::ToAsync(future));
    } catch (const std::runtime_error&) {
        values.push_back(-1);
    }
}

TEST_F(ExecutorExtensionsTests, CoroutineResumesWhenTheFutureCompletes) {
    std::vector<int> values;
    const auto later = executor->CreateSettableFuture<int>();
    Collect(later, values);
    Collect(executor->Execute([] { return 1; }), values);
    Collect(Completed(2), values);
    Collect(Failed(), values);
    EXPECT_THAT(values, ElementsAre(2, -1));
    Step();
    later.SetValue(0);
    EXPECT_THAT(values, ElementsAre(2, -1, 1, 0));
}

TEST_F(ExecutorExtensionsTests, CoroutineReceivesAFailureThatOtherHandlersCatch) {
    std::vector<int> values;
    const auto later = executor->CreateSettableFuture<int>();
    later.Then([&](int) {}).Catch([&](std::exception_ptr) { values.push_back(1); });
    Collect(later, values);
    later.Then([&](int) {}).Catch([&](std::exception_ptr) { values.push_back(2); });
    later.Catch([](std::exception_ptr) { return 7; });
    later.SetException(failure);
    EXPECT_THAT(values, ElementsAre(1, -1, 2));
}

TEST_F(ExecutorExtensionsTests, AllOfWaitsForEveryFutureAndCollectsTheResults) {
    const auto first = executor->CreateSettableFuture<int>(), second = executor->CreateSettableFuture<int>();
    const std::vector<IFuture<int>> good = {first, second, Completed(3)}, bad = {first, Failed(), second};
    const auto values = ExecutorExtensions::AllOf(*executor, good);
    const auto errors = ExecutorExtensions::AllOf(*executor, bad);
    const auto count = ExecutorExtensions::AllOf(*executor, {first, second, executor->Execute([] {})});

    second.SetValue(2);
    EXPECT_FALSE(values.IsDone() || errors.IsDone());
    first.SetValue(1);
    EXPECT_THAT(values.Get(0).completed, ElementsAre(3, 2, 1));
    try {
        errors.Get(0);
        ADD_FAILURE();
    } catch (const FutureCollectorException<int>& error) {
        EXPECT_STREQ(error.what(), "One or more futures threw exceptions");
        EXPECT_THAT(error.value.completed, ElementsAre(2, 1));
        EXPECT_THAT(error.value.exceptions, ElementsAre(failure));
    }
    EXPECT_FALSE(count.IsDone());
    Step();
    EXPECT_EQ(count.Get(0).completed, 3);
}

TEST_F(ExecutorExtensionsTests, CollectorRejectsNewFuturesAfterBuild) {
    FutureCollector<> collector(*executor);
    EXPECT_EQ(collector.Build().Get(0).completed, 0);
    EXPECT_THROW(collector.Add(Completed(1)), std::invalid_argument);
    EXPECT_TRUE(collector.Build().IsDone());
}

TEST_F(ExecutorExtensionsTests, CollectorAcceptsResultsFromManyThreads) {
    FutureCollector<int> collector(*executor);
    std::vector<ISettableFuture<int>> futures;
    for (int i = 0; i < 400; ++i) collector.Add(futures.emplace_back(executor->CreateSettableFuture<int>()));
    const auto all = collector.Build();
    {
        std::vector<std::jthread> threads;
        for (int part = 0; part < 4; ++part) {
            threads.emplace_back([&, part] {
                for (int i = part; i < 400; i += 4) futures[i].SetValue(i);
            });
        }
    }
    EXPECT_EQ(all.Get(0).completed.size(), 400);
}

}  // namespace
}  // namespace Vantor::CommonSdk
