#pragma once

#include <concepts>
#include <cstdint>
#include <exception>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>

namespace Vantor::CommonSdk {

enum class LogLevel { Trace, Debug, Info, Warn, Error, None };   // None is only a threshold: it turns logging off
void MarkWrittenByName(LogLevel);

// A text, or a function that creates the text if a writer needs it. A LogText only refers to the text or function, so
// it must not outlive the call that it is passed to.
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

// The place in the code that logs a record. The default arguments make the compiler fill in the caller's place.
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
    bool hasStack = false;   // adds a stack trace, unless there is an exception
};

// A log record. It points to the caller's texts instead of copying them, because most records are never written.
// Writers must copy what they keep.
struct LogInfo {
    LogLevel level = LogLevel::None;
    std::string_view category;
    LogText message;
    LogText logContext;
    std::exception_ptr exception;
    LogPlace place;
    std::int64_t timestamp = 0;   // Unix milliseconds
    std::string id;               // a GUID; empty until a writer takes the record
};

// Holds the stack trace of a log record that has no exception of its own.
class StackTraceException : public std::exception {
public:
    explicit StackTraceException(std::string stack) : stack(std::move(stack)) {}

    const char* what() const noexcept override { return "stack trace"; }
    const std::string& GetStack() const { return stack; }

private:
    std::string stack;
};

}  // namespace Vantor::CommonSdk
