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

// Lets the future fail, unless it is already done. Its action doesn't run any more, unless it is already running.
void FutureNode::Cancel() {
    const auto cancelled = std::make_exception_ptr(FutureCancelledException());
    if (IsSettable()) return SetException(cancelled);   // these futures have no action
    {
        std::scoped_lock lock(mutex);
        if (error || state == State::Done) return;
        error = cancelled;
        const bool isRunning = state == State::Running;
        state = State::Running;   // keeps the action from starting
        if (isRunning) return;    // when the action has ended, Finish() passes the error on
    }
    Finish(/*result=*/{}, cancelled);
}

// Returns a future that runs `next` when this future has succeeded, and takes over its error if it has failed. If `async` is true,
// `next` runs on the executor. Otherwise it runs on the thread that completes this future, or at once if it is already done.
std::shared_ptr<FutureNode> FutureNode::Then(Action next, bool async) {
    const auto continuation =
        std::make_shared<FutureNode>(async ? Kind::Posted : Kind::Synchronous, executor, std::move(next));
    {
        std::scoped_lock lock(mutex);
        continuation->error = error;   // with an error, the new future counts as done, and `next` never runs
        const bool mustWait = state != State::Done;
        if (mustWait) continuations.push_back(continuation);   // RunCallbacks() starts it later
        if (mustWait || error) return continuation;
    }
    continuation->Start(shared_from_this());
    return continuation;
}

// Calls `handler` when this future has failed, or at once if it already has. Returns a future that ends like this one, with the
// value that `convertValue` returns. If the handler throws, both futures get the new error. There is one exception: if this future
// has already failed before this call, it only gets the new error if `replacesError` is true.
std::shared_ptr<FutureNode> FutureNode::Catch(Handler handler, Action convertValue, bool replacesError) {
    const auto continuation = std::make_shared<FutureNode>(Kind::Synchronous, executor, std::move(convertValue));
    std::exception_ptr failure;
    {
        std::scoped_lock lock(mutex);
        failure = error;
        if (!failure && state != State::Done) {   // RunCallbacks() calls the handler later
            handlers.push_back(std::move(handler));
            continuations.push_back(continuation);
            return continuation;
        }
    }
    if (failure) continuation->InheritError(HandleFailure(failure, handler, replacesError));
    continuation->Start(shared_from_this());
    return continuation;
}

// Calls the handler of Catch() for a future that has already failed. Returns the error that the next future gets. If the handler
// throws, that is the new error. With `replacesError`, this future gets the new error, too.
std::exception_ptr FutureNode::HandleFailure(const std::exception_ptr& failure, const Handler& handler, bool replacesError) {
    try {
        handler(failure);
        return GetException();   // the handler can call ReplaceException()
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

// Runs the action with the value of the previous future, and ends this future with the result. If the previous future has failed,
// the action doesn't run, and this future keeps the error that it has inherited.
void FutureNode::Run(const std::any& input) {
    bool isFailed;
    {
        std::scoped_lock lock(mutex);
        if (state != State::Waiting) return;
        state = State::Running;
        isFailed = error != nullptr;
    }
    std::any result;
    std::exception_ptr failure;
    try {
        if (!isFailed) result = action(input);
    } catch (...) {
        failure = std::current_exception();
    }
    Finish(std::move(result), failure);
}

// Ends a future whose action has ended or was cancelled, and runs everything that waits for it.
void FutureNode::Finish(std::any result, std::exception_ptr failure) {
    const auto self = shared_from_this();   // keeps this object alive until the end, because callbacks can release the future
    {
        std::scoped_lock lock(mutex);
        value = std::move(result);
        if (failure) error = failure;
        state = State::Done;
    }
    action = nullptr;   // releases what the action has captured
    RunCallbacks();
    WakeWaitingThreads();
}

// Runs everything that was waiting for this future: first the handlers of Catch() if it has failed, then the futures that continue
// with its value or error, and at last the actions of Finally(). A handler can replace the error, or clear it.
void FutureNode::RunCallbacks() {
    const auto self = shared_from_this();   // keeps this object alive until the end, because callbacks can release the future
    for (auto& handler : std::exchange(handlers, {})) {
        const auto failure = GetException();
        if (!failure) break;
        try {
            handler(failure);
        } catch (...) {
            ReplaceException(std::current_exception());
        }
    }
    for (auto& continuation : std::exchange(continuations, {})) {
        continuation->InheritError(GetException());
        continuation->Start(self);
    }
    for (auto& finalAction : std::exchange(finalActions, {})) RunFinalAction(finalAction);
}

void FutureNode::WakeWaitingThreads() {
    std::scoped_lock lock(mutex);
    isReleased = true;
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
    const auto isOver = [this] {
        const bool willNeverRun = error && state == State::Waiting;   // the future before this one has failed
        return isReleased || willNeverRun;   // WakeWaitingThreads() sets `isReleased` when this future has ended
    };
    if (!isOver()) {
        if (!waiting) waiting = std::make_unique<std::condition_variable>();
        const bool isInTime = waiting->wait_for(lock, std::chrono::milliseconds(milliseconds), isOver);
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
