#include "engine/core/Log.h"

#include <cxxabi.h>
#include <execinfo.h>

#include <atomic>
#include <cstdlib>
#include <iostream>
#include <map>
#include <memory>
#include <mutex>
#include <unordered_map>

namespace Engine {
namespace {

struct Listeners {
    std::mutex mutex;
    int lastToken = 0;
    std::map<int, std::shared_ptr<const Log::Listener>> byToken;
};

Listeners& GetListeners() {
    static auto& listeners = *new Listeners;   // never destroyed, because the log is still used while the program ends
    return listeners;
}

std::atomic<bool> isPrinting = true;

constexpr const char* typeNames[] = {"error", "assert", "warning", "log", "exception"};

std::string Demangle(const char* name) {
    int status = 0;
    std::unique_ptr<char, decltype(&std::free)> text(abi::__cxa_demangle(name, nullptr, nullptr, &status), &std::free);
    return status == 0 ? text.get() : name;
}

// Finds the name of a function on the call stack. `frame` is an address within the function. This is slow, so callers should keep
// the result.
std::string LookUpFunctionName(void* frame) {
    const std::unique_ptr<char*, decltype(&std::free)> symbols(backtrace_symbols(&frame, 1), &std::free);
    if (!symbols) return {};
    const std::string symbol = symbols.get()[0];   // for example "program(_ZN4Game4PlayEv+0x12) [0x…]"
    const auto open = symbol.find('('), plus = symbol.find('+', open);
    const bool hasName = open != std::string::npos && plus != std::string::npos && plus > open + 1;
    return hasName ? Demangle(symbol.substr(open + 1, plus - open - 1).c_str()) : symbol;
}

// Error messages in the log list the functions that were running at that time (the call stack). Returns the name of one of them.
// `frame` is an address within it. Finding a name is slow, so this function keeps all names that it has found.
std::string GetFunctionName(void* frame) {
    // These objects are never destroyed, because errors can still occur while the program ends.
    static auto& mutex = *new std::mutex;
    static auto& knownNames = *new std::unordered_map<void*, std::string>;
    std::scoped_lock lock(mutex);
    std::string& name = knownNames[frame];
    if (name.empty()) name = LookUpFunctionName(frame);
    return name;
}

// Prints a message. Several threads can do this at the same time, so the mutex prevents that their messages are mixed.
void Print(LogType type, const std::string& message) {
    static std::mutex printing;
    std::scoped_lock lock(printing);
    std::cerr << typeNames[static_cast<int>(type)] << ": " << message << '\n';
}

// Returns all functions that get the messages of the log. This is a copy, because they can add and remove listeners.
std::vector<std::shared_ptr<const Log::Listener>> CopyListeners() {
    auto& all = GetListeners();
    std::scoped_lock lock(all.mutex);
    std::vector<std::shared_ptr<const Log::Listener>> copy;
    for (auto& [token, listener] : all.byToken) copy.push_back(listener);
    return copy;
}

}  // namespace

// Prints a message, and passes it to all listeners, for example to the console for testers. Can be called on any thread.
void Log::Write(LogType type, const std::string& message) {
    if (isPrinting) Print(type, message);
    const auto listeners = CopyListeners();
    if (listeners.empty()) return;   // saves the time for the call stack

    // For messages about problems, listeners also get the call stack: the functions that are running. It begins with the caller.
    const std::string stack = type == LogType::Log ? std::string() : CurrentStackTrace(/*skip=*/1);
    for (auto& listener : listeners) {
        try {
            (*listener)(message, stack, type);
        } catch (...) {
            std::cerr << "error: a log listener failed with " << DescribeError(std::current_exception()) << '\n';
        }
    }
}

void Log::WriteException(std::exception_ptr error, std::string_view where) {
    Write(LogType::Exception,
          where.empty() ? DescribeError(error) : fmt::format("{} ({})", DescribeError(error), where));
}

// Returns a number with which RemoveListener() can remove the listener.
int Log::AddListener(Listener listener) {
    auto& all = GetListeners();
    std::scoped_lock lock(all.mutex);
    all.byToken.emplace(++all.lastToken, std::make_shared<const Listener>(std::move(listener)));
    return all.lastToken;
}

void Log::RemoveListener(int token) {
    auto& all = GetListeners();
    std::scoped_lock lock(all.mutex);
    all.byToken.erase(token);
}

void Log::SetPrinting(bool printing) { isPrinting = printing; }

std::string DemangleTypeName(const std::type_info& type) { return Demangle(type.name()); }

// Returns the type and the message of an exception.
std::string DescribeError(std::exception_ptr error) {
    if (!error) return "no error";
    try {
        std::rethrow_exception(error);
    } catch (const std::exception& known) {
        return DemangleTypeName(typeid(known)) + ": " + known.what();
    } catch (...) {
        return "unknown error";
    }
}

// Returns the names of the functions that are running, one in each line. The innermost comes first. Omits the first `skip`.
std::string CurrentStackTrace(int skip) {
    void* frames[32];
    const int count = backtrace(frames, 32);
    std::string text;
    // The first frame is this function itself.
    for (int i = skip + 1; i < count; ++i) text += GetFunctionName(frames[i]) + '\n';
    return text;
}

}  // namespace Engine
