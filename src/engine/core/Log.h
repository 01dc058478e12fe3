#pragma once

#include <exception>
#include <functional>
#include <string>
#include <string_view>
#include <typeinfo>

#include <fmt/format.h>

namespace Engine {

enum class LogType { Error, Assert, Warning, Log, Exception };

// The engine's log. Each message is written to standard error and passed to all listeners, on the thread that logs it.
class Log {
public:
    using Listener = std::function<void(const std::string& message, const std::string& stack, LogType type)>;

    static void Write(LogType type, const std::string& message);
    static void WriteException(std::exception_ptr error, std::string_view where = {});

    template <class... Args>
    static void Info(fmt::format_string<Args...> text, Args&&... args) {
        Write(LogType::Log, fmt::format(text, std::forward<Args>(args)...));
    }
    template <class... Args>
    static void Warning(fmt::format_string<Args...> text, Args&&... args) {
        Write(LogType::Warning, fmt::format(text, std::forward<Args>(args)...));
    }
    template <class... Args>
    static void Error(fmt::format_string<Args...> text, Args&&... args) {
        Write(LogType::Error, fmt::format(text, std::forward<Args>(args)...));
    }

    static int AddListener(Listener listener);
    static void RemoveListener(int token);

    // Tests call this with false before they provoke errors, to keep their output clean.
    static void SetPrinting(bool printing);
};

std::string DemangleTypeName(const std::type_info& type);
std::string DescribeError(std::exception_ptr error);   // returns "type: message"

// Returns the current call stack, with one function per line. The innermost function comes first. Omits the first
// `skip` functions.
std::string CurrentStackTrace(int skip = 0);

}  // namespace Engine
