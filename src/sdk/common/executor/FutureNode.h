#pragma once

#include <any>
#include <condition_variable>
#include <exception>
#include <functional>
#include <memory>
#include <mutex>
#include <vector>

namespace Vantor::CommonSdk {

class IExecutor;

// The state of a future, regardless of its type. IFuture and ISettableFuture are typed handles to it. A future is
// completed from outside, or by its action, which runs at most once.
//
// A future owns its continuations, but a continuation doesn't own the previous future. This avoids reference cycles,
// and frees chains that can't be completed any more.
//
// `mutex` guards the outcome and the lists of callbacks. It is never held while a callback runs. Once a future is done,
// nothing is added to its lists. The thread that has completed it then calls the callbacks and clears the lists without
// locking.
class FutureNode : public std::enable_shared_from_this<FutureNode> {
public:
    enum class Kind {
        Settable,      // completed by SetValue() or SetException()
        Synchronous,   // runs its action on the thread that completes the previous future
        Posted,        // runs its action on the executor
    };
    using Action = std::function<std::any(const std::any& value)>;   // gets the value of the previous future
    using Handler = std::function<void(std::exception_ptr error)>;

    FutureNode(Kind kind, std::weak_ptr<IExecutor> executor, Action action = {});

    // If the future is already done, these functions do nothing. SetException() also ignores null.
    void SetValue(std::any value);
    void SetException(std::exception_ptr error);
    void Cancel();

    std::shared_ptr<FutureNode> Then(Action action, bool async);
    void Finally(std::function<void()> action);

    // Calls `handler` if this future fails. Returns a future with the same outcome. If this future succeeds, `convertValue`
    // converts its value for the returned future.
    //
    // If the handler throws, both futures get the new exception. But if this future had already failed before the call,
    // it keeps its old error, unless `replacesError` is true.
    std::shared_ptr<FutureNode> Catch(Handler handler, Action convertValue, bool replacesError);

    // Replaces the error of this future. Null clears the error: later continuations then run as if this future had
    // succeeded without a value.
    void ReplaceException(std::exception_ptr error);

    bool IsSettable() const { return kind == Kind::Settable; }
    bool IsDone() const;
    std::exception_ptr GetException() const;
    const std::any& GetValue() const;             // empty unless the future has succeeded
    const std::any& Wait(int milliseconds);       // throws the future's error, or a TimeoutException

    std::any GetData() const;
    void SetData(std::any newData);

    const std::weak_ptr<IExecutor>& GetExecutor() const { return executor; }

private:
    enum class State { Waiting, Running, Done };

    std::exception_ptr HandleFailure(const std::exception_ptr& failure, const Handler& handler, bool replacesError);
    void Complete(std::any newValue, std::exception_ptr newError);
    void InheritError(std::exception_ptr newError);
    void Start(const std::shared_ptr<FutureNode>& source);
    void Run(const std::any& input);
    void Finish(std::any result, std::exception_ptr failure);
    void RunCallbacks();
    void WakeWaitingThreads();

    const Kind kind;
    const std::weak_ptr<IExecutor> executor;   // weak, because pending work of the executor can own this future

    mutable std::mutex mutex;
    State state = State::Waiting;
    std::exception_ptr error;   // also set in State::Waiting if the previous future has failed
    std::any value;
    Action action;   // only used by the thread that sets State::Running

    std::vector<Handler> handlers;
    std::vector<std::shared_ptr<FutureNode>> continuations;
    std::vector<std::function<void()>> finalActions;

    bool mayWaitEnd = false;   // set when this future is done
    std::unique_ptr<std::condition_variable> waiting;   // created by the first Wait()
    std::any data;
};

}  // namespace Vantor::CommonSdk
