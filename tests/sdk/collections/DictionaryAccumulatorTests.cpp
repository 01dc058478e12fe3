#include "sdk/common/collections/DictionaryAccumulator.h"

#include <gmock/gmock.h>

#include "sdk/executor/Frames.h"

namespace Vantor::CommonSdk {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Pair;

class DictionaryAccumulatorTests : public testing::Test, protected Frames {
protected:
    using Accumulator = DictionaryAccumulator<std::string, std::string>;
    using Dictionary = Accumulator::Dictionary;

    Accumulator accumulator{executor, DictionaryAccumulatorValidationLogger<std::string, std::string>(
                                          "Test", LogLevel::Warn, LoggerManager::GetLogger("Test"))};
    const LogLines lines;
};

TEST_F(DictionaryAccumulatorTests, LaterProvidersOverrideEarlierOnes) {
    const auto later = executor->CreateSettableFuture<Dictionary>();
    accumulator.AddProvider([] { return Dictionary{{"a", "1"}, {"b", "1"}}; });
    const auto removed = accumulator.AddProvider([] { return Dictionary{{"c", "1"}}; });
    accumulator.AddProvider([&] { return IFuture<Dictionary>(later); });
    accumulator.AddProvider([]() -> Dictionary { throw std::runtime_error("on purpose"); });
    accumulator.RemoveProvider(removed);
    const auto merged = accumulator.AccumulateFuture(false);
    EXPECT_FALSE(merged.IsDone());
    later.SetValue({{"a", "2"}});
    EXPECT_THAT(merged.GetValue(), ElementsAre(Pair("a", "2"), Pair("b", "1")));
    EXPECT_THAT(lines, ElementsAre(HasSubstr("Problem executing provider: on purpose"),
                                   HasSubstr("Multiple DictionaryAccumulatorProviders returned key `a`!")));
}

TEST_F(DictionaryAccumulatorTests, ValidationErrorsAreLoggedAndRemembered) {
    accumulator.AddProvider([] { return Dictionary{{"a", "1"}}; });
    accumulator.AddKeyValidator("a", [](auto&, auto& value) { return std::optional("not " + value); });
    accumulator.AddDictionaryValidator([](auto&) { return Accumulator::Errors{{.error = "too small"}, {.key = "b"}}; });
    accumulator.AddDictionaryValidator([](auto&) -> Accumulator::Errors { throw std::runtime_error("on purpose"); });
    EXPECT_THAT(accumulator.Accumulate(false), ElementsAre(Pair("a", "1")));
    EXPECT_THAT(lines, ElementsAre(HasSubstr("Validation failed: on purpose"),
                                   HasSubstr("Test:Validation error for key 'a', value '1': not 1"),
                                   HasSubstr("Test:Validation error: too small")));
    EXPECT_EQ(accumulator.GetValidationErrors().size(), 3);
}

TEST_F(DictionaryAccumulatorTests, FailureIsCachedUntilANewResultIsRequested) {
    bool isFine = false;
    accumulator.AddProvider([&] {
        return isFine ? ExecutorExtensions::CompletedFuture(*executor, Dictionary())
                      : ExecutorExtensions::FailedFuture<Dictionary>(*executor, MakeError("on purpose"));
    });
    EXPECT_THROW(accumulator.Accumulate(false), FutureCollectorException<Dictionary>);
    isFine = true;
    EXPECT_THROW(accumulator.Accumulate(false), FutureCollectorException<Dictionary>);
    EXPECT_TRUE(accumulator.Accumulate(true).empty());
}

// Destroys the accumulator, but keeps its memory. So if the accumulator still merged anything, the test would notice it.
TEST_F(DictionaryAccumulatorTests, DestroyedAccumulatorMergesNothing) {
    static int merges = 0;
    alignas(Accumulator) std::byte place[sizeof(Accumulator)];
    auto* gone = new (place) Accumulator(executor, [](auto&) { ++merges; });
    const auto later = executor->CreateSettableFuture<Dictionary>();
    gone->AddProvider([later] { return IFuture<Dictionary>(later); });
    const auto merged = gone->AccumulateFuture(true);
    gone->~Accumulator();
    later.SetValue({{"a", "1"}});
    EXPECT_EQ(merges, 0);
    EXPECT_TRUE(merged.GetException());
}

}  // namespace
}  // namespace Vantor::CommonSdk
