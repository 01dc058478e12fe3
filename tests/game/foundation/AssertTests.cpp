#include "game/foundation/logging/Assert.h"

#include <gtest/gtest.h>

#include <memory>
#include <optional>
#include <vector>

#include "engine/core/Object.h"

using Corvex::Assertions::Assert;

namespace {

class Lamp : public Engine::Object {
public:
    void Destroy() { MarkDestroyed(); }
};

class AssertTest : public testing::Test {
protected:
    void SetUp() override {
        Engine::Log::SetPrinting(false);
        token = Engine::Log::AddListener([this](const std::string& message, const std::string&, Engine::LogType type) {
            EXPECT_EQ(type, Engine::LogType::Warning);
            warnings.push_back(message);
        });
    }
    void TearDown() override { Engine::Log::RemoveListener(token); }

    std::string TakeWarning() {
        std::string all;
        for (auto& warning : std::exchange(warnings, {})) all += warning;
        return all;
    }

    std::vector<std::string> warnings;
    int token = 0;
};

}  // namespace

TEST_F(AssertTest, FailedAssertionLogsExpectedValueAndLine) {
    const std::string here = std::to_string(__LINE__ + 1);
    Assert::IsTrue(false);
    EXPECT_EQ(TakeWarning(), "Assertion failure. Value was False\nExpected: True at line " + here);

    Assert::IsFalse(true, "isLit", 12);
    EXPECT_EQ(TakeWarning(), "isLit\nAssertion failure. Value was True\nExpected: False at line 12");
    Assert::AreEqual(3, 4u, {}, std::equal_to<>(), 7);
    EXPECT_EQ(TakeWarning(), "Assertion failure. Values are not equal.\nExpected: 4 == 3 at line 7");
    Assert::AreNotEqual(std::string("a"), "a", {}, std::equal_to<>(), 7);
    EXPECT_EQ(TakeWarning(), "Assertion failure. Values are equal.\nExpected: a != a at line 7");
    Assert::IsNotNull(std::optional<int>(), {}, 51);
    EXPECT_EQ(TakeWarning(), "Assertion failure. Value was Null\nExpected: Value was not Null at line 51");
}

TEST_F(AssertTest, AssertionsThatHoldLogNothing) {
    Assert::IsTrue(true);
    Assert::IsFalse(false);
    Assert::AreEqual(3, std::vector<int>(3).size());
    Assert::AreEqual(std::optional<std::string>(), std::optional<std::string>());
    Assert::IsNotNull(0);
    EXPECT_EQ(TakeWarning(), "");

    Assert::AreEqual(std::optional<std::string>(), std::optional<std::string>(""));
    EXPECT_NE(TakeWarning(), "");
}

TEST_F(AssertTest, DestroyedObjectsCountAsNullInAssertions) {
    const auto lamp = std::make_shared<Lamp>(), other = std::make_shared<Lamp>();
    const Engine::Handle<Lamp> handle(lamp.get());
    Assert::IsNotNull(handle);
    Assert::AreEqual(handle, lamp.get());
    Assert::AreNotEqual(lamp, other);
    EXPECT_EQ(TakeWarning(), "");

    lamp->Destroy();
    other->Destroy();
    Assert::IsNull(handle);
    Assert::IsNull(lamp.get());
    Assert::AreEqual(lamp, other);
    EXPECT_EQ(TakeWarning(), "");
    Assert::IsNotNull(lamp);
    EXPECT_NE(TakeWarning(), "");
}
