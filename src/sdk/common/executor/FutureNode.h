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

// One asynchronous result, whatever its type; IFuture and ISettableFuture put a face on it. Its outcome is set from
// outside, or is that of its action, which runs once.
//
// Futures refer only to what comes after them: a continuation is handed the value that it continues with. So they never
// hold each other in a circle, and a chain that nobody can complete any more is gone.
//
// The lock guards the outcome and the lists, and is never held while somebody else's code runs. A future that is done
// takes nothing more into its lists; they belong to the one thread that announces the outcome, which empties them.
class FutureNode : public std::enable_shared_from_this<FutureNode> {
public:
    enum class Kind {
        Settable,      // completed from outside
        Synchronous,   // runs its action on the thread that starts it
        Posted,        // has its executor run it
    };
    using Action = std::function<std::any(const std::any& value)>;   // of the future that it continues
    using Handler = std::function<void(std::exception_ptr error)>;

    FutureNode(Kind kind, std::weak_ptr<IExecutor> executor, Action action = {});

    // The first outcome stays; no error is no outcome.
    void SetValue(std::any value);
    void SetException(std::exception_ptr error);
    void Cancel();

    std::shared_ptr<FutureNode> Then(Action action, bool async);
    void Finally(std::function<void()> action);

    // Shows a failure to the handler; the new future then ends as this one did, with what the mirror makes of its value.
    // An error of the handler takes the failure's place. Where this future had failed before, that happens in the new one
    // alone, unless it replaces.
    std::shared_ptr<FutureNode> Catch(Handler handler, Action mirror, bool replaces);

    // A recovery clears the error, and what continues from then on does so as after a success without a value.
    void ReplaceException(std::exception_ptr error);

    bool IsSettable() const { return kind == Kind::Settable; }
    bool IsDone() const;
    std::exception_ptr GetException() const;
    const std::any& GetValue() const;             // empty unless it succeeded; stays where it is
    const std::any& Wait(int milliseconds);       // throws its error, or a TimeoutException

    std::any GetData() const;
    void SetData(std::any newData);

    const std::weak_ptr<IExecutor>& GetExecutor() const { return executor; }

private:
    enum class State { Waiting, Running, Done };

    void Complete(std::any newValue, std::exception_ptr newError);
    void HandOver(std::exception_ptr newError);
    void Start(const std::shared_ptr<FutureNode>& source);
    void Run(const std::any& input);
    void Finish(std::any result, std::exception_ptr failure);
    void Announce();
    void ReleaseWaiting();

    const Kind kind;
    const std::weak_ptr<IExecutor> executor;   // which may hold what waits for it, and so this future

    mutable std::mutex mutex;
    State state = State::Waiting;
    std::exception_ptr error;   // while it still waits: that of the future which it continues
    std::any value;
    Action action;   // belongs to whoever made the future run

    std::vector<Handler> handlers;
    std::vector<std::shared_ptr<FutureNode>> continuations;
    std::vector<std::function<void()>> finalActions;

    bool isReleased = false;
    std::unique_ptr<std::condition_variable> waiting;   // few futures are ever waited for
    std::any data;
};

}  // namespace Vantor::CommonSdk
