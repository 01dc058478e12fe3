#pragma once

#include <concepts>
#include <cstdint>
#include <exception>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>

namespace Vantor::CommonSdk {

enum class LogLevel { Trace, Debug, Info, Warn, Error, None };   // None is a threshold that lets nothing through
void IsWrittenByName(LogLevel);

// A text, or what makes it once somebody reads it. It refers to either, and lives no longer than the call that it is for.
class LogText {
public:
    LogText() = default;
    LogText(std::convertible_to<std::string_view> auto const& text) : text(text), isPresent(true) {}
    template <class F>
        requires std::is_invocable_r_v<std::string, const F&>
    LogText(const F& make)
        : maker(&make), call([](const void* object) -> std::string { return (*static_cast<const F*>(object))(); }),
          isPresent(true) {}

    explicit operator bool() const { return isPresent; }
    std::string Get() const { return call ? call(maker) : std::string(text); }

private:
    std::string_view text;
    const void* maker = nullptr;
    std::string (*call)(const void*) = nullptr;
    bool isPresent = false;
};

// Where a line was logged: the compiler tells.
struct LogPlace {
    constexpr LogPlace(const char* method = __builtin_FUNCTION(), int line = __builtin_LINE(),
                       const char* path = __builtin_FILE())
        : method(method), line(line), path(path) {}

    std::string_view method;
    int line;
    std::string_view path;
};

struct LogOptions {
    LogText context = {};
    bool hasStack = false;   // of the calls that led here, unless there is an error
};

// One record on its way to the writers. Most are taken by none, so that it owns no text and nothing is made in advance:
// a writer copies what it keeps.
struct LogInfo {
    LogLevel level = LogLevel::None;
    std::string_view category;
    LogText message;
    LogText logContext;
    std::exception_ptr exception;
    LogPlace place;
    std::int64_t timestamp = 0;   // Unix milliseconds
    std::string id;               // a GUID, once a writer takes it
};

// Carries the calls that led to a record which has no error.
class StackTraceException : public std::exception {
public:
    explicit StackTraceException(std::string stack) : stack(std::move(stack)) {}

    const char* what() const noexcept override { return "stack trace"; }
    const std::string& GetStack() const { return stack; }

private:
    std::string stack;
};

}  // namespace Vantor::CommonSdk
