#include "sdk/common/executor/FutureNode.h"

#include <chrono>
#include <utility>

#include "sdk/common/executor/Errors.h"
#include "sdk/common/executor/IExecutor.h"
#include "sdk/common/logging/Logger.h"

namespace Vantor::CommonSdk {
namespace {

const Logger& log = LoggerManager::GetLogger("Vantor.CommonSdk.Executor.AbstractCommonFuture");

// Calls an action that was passed to Finally(). If it throws, the error is only logged, because the future is already done.
void RunFinalAction(const std::function<void()>& action) {
    try {
        action();
    } catch (...) {
        const auto error = std::current_exception();
        log.Error(error, "Failed executing Finally action for a future: " + GetMessage(error));
    }
}

}  // namespace

FutureNode::FutureNode(Kind kind, std::weak_ptr<IExecutor> executor, Action action)
    : kind(kind), executor(std::move(executor)), action(std::move(action)) {}

void FutureNode::SetValue(std::any newValue) { Complete(std::move(newValue), nullptr); }

void FutureNode::SetException(std::exception_ptr newError) {
    if (newError) Complete({}, std::move(newError));
}

// Ends the future with a value or an error, and runs everything that waits for it. Only the first call has an effect.
void FutureNode::Complete(std::any newValue, std::exception_ptr newError) {
    {
        std::scoped_lock lock(mutex);
        if (state == State::Done) return;
        value = std::move(newValue);
        error = std::move(newError);
        state = State::Done;
    }
    WakeWaitingThreads();
    RunCallbacks();
}

// Makes the future fail, unless it is already done. Its action, which calculates the value, doesn't start any more. If the action
// is already running, it isn't interrupted, but its value is ignored.
void FutureNode::Cancel() {
    const auto cancelled = std::make_exception_ptr(FutureCancelledException());
    if (IsSettable()) return SetException(cancelled);   // has no action, because its owner sets the value
    {
        std::scoped_lock lock(mutex);
        if (error || state == State::Done) return;
        error = cancelled;
        if (state == State::Running) return;   // Finish() is called when the action has ended
        state = State::Running;                // keeps another thread from starting the action now
    }
    Finish(/*result=*/{}, cancelled);
}

// Returns a new future, which runs `next` when this one has succeeded. If this one fails, the new future fails with the same error,
// and `next` doesn't run. If `async` is true, `next` runs on the executor. Otherwise it runs on the thread that completes this
// future, or within this call if the future is already done.
std::shared_ptr<FutureNode> FutureNode::Then(Action next, bool async) {
    const auto newKind = async ? Kind::Posted : Kind::Synchronous;
    const auto continuation = std::make_shared<FutureNode>(newKind, executor, std::move(next));
    {
        std::scoped_lock lock(mutex);
        continuation->error = error;
        if (state != State::Done) {
            continuations.push_back(continuation);   // RunCallbacks() starts it when this future is done
            return continuation;
        }
        if (error) return continuation;   // needn't be started, because every future with an error counts as done
    }
    continuation->Start(shared_from_this());
    return continuation;
}

// Calls `handler` when this future fails, or at once if it has already failed. Returns a new future, which ends like this one. It
// can have another type, so `convertValue` converts the value.
//
// If the handler throws, both futures get the new error instead of the old one. There is one exception: if this future had already
// failed before the call, and `replacesError` is false, it keeps the old error. Handlers that are added later then get that one.
std::shared_ptr<FutureNode> FutureNode::Catch(Handler handler, Action convertValue, bool replacesError) {
    const auto continuation = std::make_shared<FutureNode>(Kind::Synchronous, executor, std::move(convertValue));
    std::exception_ptr failure;
    {
        std::scoped_lock lock(mutex);
        failure = error;
        const bool isDone = failure || state == State::Done;
        if (!isDone) {   // RunCallbacks() uses these lists when this future is done
            handlers.push_back(std::move(handler));
            continuations.push_back(continuation);
            return continuation;
        }
    }
    if (failure) continuation->InheritError(HandleFailure(failure, handler, replacesError));
    continuation->Start(shared_from_this());
    return continuation;
}

// Catch() calls this if the future has already failed. It calls the handler, and returns the error for the future that Catch()
// returns. If the handler throws, this is the new error. If `replacesError` is true, this future gets the new error, too.
std::exception_ptr FutureNode::HandleFailure(const std::exception_ptr& failure, const Handler& handler, bool replacesError) {
    try {
        handler(failure);
        return GetException();   // usually still `failure`, but the handler can replace or clear the error
    } catch (...) {
        const auto newError = std::current_exception();
        if (replacesError) ReplaceException(newError);
        return newError;
    }
}

// Calls `finalAction` when this future has succeeded or failed, or at once if it is already done.
void FutureNode::Finally(std::function<void()> finalAction) {
    {
        std::scoped_lock lock(mutex);
        if (!error && state != State::Done) {
            finalActions.push_back(std::move(finalAction));
            return;
        }
    }
    RunFinalAction(finalAction);
}

void FutureNode::InheritError(std::exception_ptr newError) {
    std::scoped_lock lock(mutex);
    if (state == State::Waiting) error = std::move(newError);
}

// Runs the action of this future, because the future before it, `source`, has ended.
void FutureNode::Start(const std::shared_ptr<FutureNode>& source) {
    if (kind == Kind::Synchronous) return Run(source->GetValue());
    if (const auto runner = executor.lock()) {
        runner->Run([self = shared_from_this(), source] { self->Run(source->GetValue()); });
    } else {
        Cancel();   // the executor was destroyed
    }
}

// Runs when the future before this one has ended. Calls the action of this future with the value of the previous one (`input`), and
// ends this future with the result. If the previous future has failed, this one has already got its error, and the action doesn't
// run.
void FutureNode::Run(const std::any& input) {
    bool hasPreviousFailed;
    {
        std::scoped_lock lock(mutex);
        if (state != State::Waiting) return;   // this future was cancelled
        state = State::Running;
        hasPreviousFailed = error != nullptr;
    }
    std::any result;
    std::exception_ptr failure;
    try {
        if (!hasPreviousFailed) result = action(input);
    } catch (...) {
        failure = std::current_exception();
    }
    Finish(std::move(result), failure);
}

// Runs when the action of this future has ended, or won't run because the future has failed or was cancelled. Marks the future as
// done, and tells everything that waits for it.
void FutureNode::Finish(std::any result, std::exception_ptr failure) {
    const auto self = shared_from_this();   // keeps this object alive until the end, because callbacks can release the future
    {
        std::scoped_lock lock(mutex);
        value = std::move(result);
        if (failure) error = failure;   // without a new error, the future can still have one from the future before it
        state = State::Done;
    }
    action = nullptr;   // releases what the action has captured
    RunCallbacks();
    WakeWaitingThreads();
}

// Runs when this future is done. Calls everything that was passed to Catch(), Then() and Finally() before.
void FutureNode::RunCallbacks() {
    const auto self = shared_from_this();   // keeps this object alive until the end, because callbacks can release the future
    // The handlers of Catch() come first, because they can still change the error.
    for (auto& handler : std::exchange(handlers, {})) {
        const auto failure = GetException();
        if (!failure) break;   // the future has succeeded, or a handler has cleared the error
        try {
            handler(failure);
        } catch (...) {
            ReplaceException(std::current_exception());
        }
    }
    for (auto& continuation : std::exchange(continuations, {})) {   // the futures that Then() and Catch() have returned
        continuation->InheritError(GetException());
        continuation->Start(self);
    }
    for (auto& finalAction : std::exchange(finalActions, {})) RunFinalAction(finalAction);
}

// Ends all calls of Wait(), in which other threads wait for this future.
void FutureNode::WakeWaitingThreads() {
    std::scoped_lock lock(mutex);
    mayWaitEnd = true;
    if (waiting) waiting->notify_all();
}

void FutureNode::ReplaceException(std::exception_ptr newError) {
    std::scoped_lock lock(mutex);
    error = std::move(newError);
}

bool FutureNode::IsDone() const {
    std::scoped_lock lock(mutex);
    return error || state == State::Done;
}

std::exception_ptr FutureNode::GetException() const {
    std::scoped_lock lock(mutex);
    return error;
}

const std::any& FutureNode::GetValue() const {
    static const std::any none;
    std::scoped_lock lock(mutex);
    return state == State::Done && !error ? value : none;
}

// Blocks the thread until this future is done, and returns its value or throws its error. Throws a TimeoutException if that takes
// too long.
const std::any& FutureNode::Wait(int milliseconds) {
    std::unique_lock lock(mutex);
    const auto canContinue = [this] {
        const bool willNeverRun = error && state == State::Waiting;   // the future before this one has failed
        // `mayWaitEnd` becomes true when this future is done. If the future had an action, its callbacks run before that.
        return mayWaitEnd || willNeverRun;
    };
    if (!canContinue()) {
        if (!waiting) waiting = std::make_unique<std::condition_variable>();   // most futures never need it
        const bool isInTime = waiting->wait_for(lock, std::chrono::milliseconds(milliseconds), canContinue);
        if (!isInTime) throw TimeoutException();
    }
    if (error) std::rethrow_exception(error);
    return value;
}

std::any FutureNode::GetData() const {
    std::scoped_lock lock(mutex);
    return data;
}

void FutureNode::SetData(std::any newData) {
    std::scoped_lock lock(mutex);
    data.swap(newData);
}

}  // namespace Vantor::CommonSdk
