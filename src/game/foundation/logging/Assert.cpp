#include "game/foundation/logging/Assert.h"

namespace Corvex::Assertions {

std::string Assert::BooleanFailureMessage(bool expected) {
    return GetMessage("Value was " + ToText(!expected), ToText(expected));
}

std::string Assert::NullFailureMessage(bool expectNull) {
    const auto text = [](bool isNull) { return fmt::format("Value was {}Null", isNull ? "" : "not "); };
    return GetMessage(text(!expectNull), text(expectNull));
}

std::string Assert::GetEqualityMessage(const std::string& actual, const std::string& expected, bool expectEqual) {
    return GetMessage(fmt::format("Values are {}equal.", expectEqual ? "not " : ""),
                      fmt::format("{} {} {}", actual, expectEqual ? "==" : "!=", expected));
}

std::string Assert::GetMessage(std::string_view failureMessage, std::string_view expected) {
    return fmt::format("Assertion failure. {}\nExpected: {}", failureMessage, expected);
}

void Assert::Fail(const std::string& message, std::string_view userMessage, int sourceLineNumber) {
    Engine::Log::Warning("{}{}{} at line {}", userMessage, userMessage.empty() ? "" : "\n", message, sourceLineNumber);
}

}  // namespace Corvex::Assertions
