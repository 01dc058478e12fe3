#include "sdk/common/executor/FutureNode.h"

#include <chrono>
#include <utility>

#include "sdk/common/executor/Errors.h"
#include "sdk/common/executor/IExecutor.h"
#include "sdk/common/logging/Logger.h"

namespace Vantor::CommonSdk {
namespace {

const Logger& log = LoggerManager::GetLogger("Vantor.CommonSdk.Executor.AbstractCommonFuture");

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

void FutureNode::Cancel() {
    const auto cancelled = std::make_exception_ptr(FutureCancelledException());
    if (IsSettable()) return SetException(cancelled);
    {
        std::scoped_lock lock(mutex);
        if (error || state == State::Done) return;
        error = cancelled;
        // A running action can't be stopped. When the action has ended, Finish() passes this error on.
        if (std::exchange(state, State::Running) == State::Running) return;
    }
    Finish({}, nullptr);
}

std::shared_ptr<FutureNode> FutureNode::Then(Action next, bool async) {
    const auto continuation =
        std::make_shared<FutureNode>(async ? Kind::Posted : Kind::Synchronous, executor, std::move(next));
    {
        std::scoped_lock lock(mutex);
        continuation->error = error;
        if (state != State::Done) continuations.push_back(continuation);
        if (state != State::Done || error) return continuation;
    }
    continuation->Start(shared_from_this());
    return continuation;
}

std::shared_ptr<FutureNode> FutureNode::Catch(Handler handler, Action mirror, bool replaces) {
    const auto continuation = std::make_shared<FutureNode>(Kind::Synchronous, executor, std::move(mirror));
    std::exception_ptr failure;
    {
        std::scoped_lock lock(mutex);
        failure = error;
        if (!failure && state != State::Done) {
            handlers.push_back(std::move(handler));
            continuations.push_back(continuation);
            return continuation;
        }
    }
    if (failure) {
        try {
            handler(failure);
            failure = GetException();
        } catch (...) {
            failure = std::current_exception();
            if (replaces) ReplaceException(failure);
        }
        continuation->InheritError(failure);
    }
    continuation->Start(shared_from_this());
    return continuation;
}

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

void FutureNode::Start(const std::shared_ptr<FutureNode>& source) {
    if (kind == Kind::Synchronous) return Run(source->GetValue());
    if (const auto runner = executor.lock()) {
        runner->Run([self = shared_from_this(), source] { self->Run(source->GetValue()); });
    } else {
        Cancel();
    }
}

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

void FutureNode::Finish(std::any result, std::exception_ptr failure) {
    const auto self = shared_from_this();
    {
        std::scoped_lock lock(mutex);
        value = std::move(result);
        if (failure) error = failure;
        state = State::Done;
    }
    action = nullptr;
    RunCallbacks();
    WakeWaitingThreads();
}

void FutureNode::RunCallbacks() {
    const auto self = shared_from_this();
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

const std::any& FutureNode::Wait(int milliseconds) {
    std::unique_lock lock(mutex);
    // A continuation that was added to a failed future never starts, so it has an error but stays in State::Waiting.
    const auto isOver = [this] { return isReleased || (error && state == State::Waiting); };
    if (!isOver()) {
        if (!waiting) waiting = std::make_unique<std::condition_variable>();
        if (!waiting->wait_for(lock, std::chrono::milliseconds(milliseconds), isOver)) throw TimeoutException();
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
