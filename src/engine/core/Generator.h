#pragma once

#include <coroutine>
#include <exception>
#include <memory>
#include <optional>
#include <utility>

#include "engine/core/Object.h"

namespace Engine {

// A coroutine that yields values one after another. It only runs while Advance() is called. Its parameters must be
// passed by value. A lambda that is a generator must not capture anything, because its captures are destroyed with the
// lambda, usually before the coroutine ends.
template <class T>
class Generator {
public:
    struct promise_type : HoldsOwner {
        using HoldsOwner::HoldsOwner;

        std::optional<T> current;
        std::exception_ptr error;

        Generator get_return_object() { return Generator(std::coroutine_handle<promise_type>::from_promise(*this)); }
        std::suspend_always initial_suspend() noexcept { return {}; }
        std::suspend_always final_suspend() noexcept { return {}; }
        // Runs for `co_yield value;` in the coroutine. Pauses the coroutine, and passes the value to the caller of Advance().
        std::suspend_always yield_value(T value) {
            current.emplace(std::move(value));
            return {};
        }
        // Runs for `const bool isYes = co_yield question;` in the coroutine. Pauses the coroutine, and passes the question to the
        // caller of Advance(), which answers it. When the coroutine continues, it gets the answer.
        template <class Question> requires requires(const Question& question) { question.GetAnswer(); }
        auto yield_value(Question question) {
            struct AnswerReader : std::suspend_always {
                Question question;
                auto await_resume() const { return question.GetAnswer(); }   // the compiler calls this when the coroutine continues
            };
            current.emplace(question);   // a copy, which shares its answer with the original
            return AnswerReader{{}, std::move(question)};
        }
        void return_void() {}
        void unhandled_exception() { error = std::current_exception(); }
    };

    Generator() = default;
    Generator(Generator&& other) noexcept : handle(std::exchange(other.handle, {})) {}
    Generator& operator=(Generator&& other) noexcept {
        std::swap(handle, other.handle);
        return *this;
    }
    ~Generator() {
        if (handle) handle.destroy();
    }

    explicit operator bool() const { return static_cast<bool>(handle); }

    // Runs the coroutine until it yields the next value. Returns false if it has ended. Exceptions end the coroutine
    // and are rethrown here.
    bool Advance() {
        if (!handle || handle.done()) return false;
        handle.promise().current.reset();
        handle.resume();
        if (auto error = std::exchange(handle.promise().error, nullptr)) std::rethrow_exception(error);
        return !handle.done();
    }

    T& GetCurrent() const { return *handle.promise().current; }

private:
    explicit Generator(std::coroutine_handle<promise_type> handle) : handle(handle) {}

    std::coroutine_handle<promise_type> handle;
};

}  // namespace Engine
