// Checks for a bug in GCC 12, which destroys the captures of a yielded lambda twice. Exits with 0 if the compiler is correct.
#include <coroutine>
#include <functional>
#include <initializer_list>
#include <memory>

struct Steps {
    struct promise_type {
        std::function<void()> current;
        Steps get_return_object() { return {std::coroutine_handle<promise_type>::from_promise(*this)}; }
        std::suspend_always initial_suspend() { return {}; }
        std::suspend_always final_suspend() noexcept { return {}; }
        std::suspend_always yield_value(std::function<void()> step) {
            current = std::move(step);
            return {};
        }
        void return_void() {}
        void unhandled_exception() {}
    };
    std::coroutine_handle<promise_type> handle;
};

std::function<void()> Sequence(std::initializer_list<std::function<void()>> steps) {
    return [steps = std::vector(steps)] {
        for (auto& step : steps) step();
    };
}

Steps Count(std::shared_ptr<int> number) {
    co_yield Sequence({[number] { ++*number; }, [number] { ++*number; }});
}

int main() {
    auto number = std::make_shared<int>(0);
    auto steps = Count(number);
    steps.handle.resume();
    steps.handle.promise().current();
    steps.handle.resume();
    steps.handle.destroy();
    return *number == 2 && number.use_count() == 1 ? 0 : 1;
}
